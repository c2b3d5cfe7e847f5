namespace Velmira;

/// <summary>Modifies an object's children by name. Missing children and components are ignored.</summary>
public class kx_UiControl
{
    SceneObject? m_root;

    public void Init(SceneObject root) => m_root = root;

    public SceneObject? GetRoot() => m_root;

    public bool IsEnable() => m_root != null;

    /// <summary>Returns the direct child with the given name, or null.</summary>
    public SceneObject? GetChild(string name) => m_root == null ? null : kx_uo.FindChild(m_root, name, reflexive: false);

    /// <summary>Shows or hides all descendants of the root, but not the root itself.</summary>
    public void SetActive(bool active)
    {
        if (m_root != null)
            SetDescendantsActive(m_root, active);
    }

    /// <param name="under_set">Whether to include the child's descendants.</param>
    public bool SetActive(string child_name, bool active, bool under_set = true)
    {
        var child = GetChild(child_name);
        if (child == null)
            return false;

        if (under_set)
            SetDescendantsActive(child, active);
        child.SetActive(active);
        return true;
    }

    /// <summary>
    /// Shows or hides the children whose names consist of <paramref name="tag_name"/> and a number in the given range.
    /// </summary>
    public void SetActive(string tag_name, int number_head, int number_tail, bool active, bool under_set)
    {
        for (int i = number_head; i <= number_tail; i++)
            SetActive(tag_name + i, active, under_set);
    }

    public void SetActiveAll(bool active) => SetActiveAll(m_root, active);

    /// <summary>Shows or hides the object and all its descendants.</summary>
    public static void SetActiveAll(SceneObject? root, bool active)
    {
        if (root == null)
            return;
        SetDescendantsActive(root, active);
        root.SetActive(active);
    }

    public bool ChangeSprite(string child_name, string sprite_name)
    {
        var sprite = GetChildComponent<Sprite>(child_name);
        if (sprite == null)
            return false;
        sprite.SpriteName = sprite_name;
        return true;
    }

    public bool ChangeLabel(string child_name, string text) => SetLabel(GetChild(child_name), text);

    /// <summary>Sets the text of the object's label, or of its child "Label".</summary>
    public static bool SetLabel(SceneObject? obj, string text)
    {
        if (obj == null)
            return false;

        var label = obj.Get<Label>();
        if (label == null)
        {
            var child = kx_uo.FindChild(obj, "Label", reflexive: false);
            label = child == null ? null : child.Get<Label>();
        }

        if (label == null)
            return false;

        label.Text = text;
        return true;
    }

    /// <summary>
    /// Shows the child with all its descendants and plays a clip. Returns false if there is no such clip.
    /// </summary>
    public bool PlayAnim(string child_name, string anim_name)
    {
        var child = GetChild(child_name);
        if (child == null)
            return false;

        SetActiveAll(child, true);
        var player = child.Get<AnimPlayer>();
        return player != null && player.Play(anim_name);
    }

    /// <summary>Plays the child's first clip. Returns the child, even if it has no clip.</summary>
    public SceneObject? PlayAnim(string child_name)
    {
        var player = GetChildComponent<AnimPlayer>(child_name);
        if (player != null)
            player.Play();
        return GetChild(child_name);
    }

    public bool IsPlayAnim(string child_name)
    {
        var player = GetChildComponent<AnimPlayer>(child_name);
        return player != null && player.IsPlaying;
    }

    public void SetBrightness(string child_name, float val) => SetBrightness(GetChild(child_name), val);

    public static void SetBrightness(SceneObject? obj, float val)
    {
        if (obj == null)
            return;
        SetWidgetBrightness(obj.Get<Sprite>(), val);
        SetWidgetBrightness(obj.Get<Picture>(), val);
        SetWidgetBrightness(obj.Get<Label>(), val);
    }

    /// <summary>Changes the brightness of the object and all its active descendants.</summary>
    public static void SetBrightnessAll(SceneObject obj, float val)
    {
        SetBrightness(obj, val);
        foreach (var child in obj.Children)
        {
            if (child.Active)
                SetBrightnessAll(child, val);
        }
    }

    /// <summary>Multiplies the brightness of a color and makes the color opaque.</summary>
    public static void SetColorBrightness(ref Color color, float val) =>
        color = ColorHSV.FromHsv(color.h(), color.s(), (int)(color.v() * val));

    /// <summary>Returns whether the object has a "Panel" that a <see cref="kx_UiHelper"/> can hide.</summary>
    /// <param name="invalid">Unused.</param>
    public static bool SetRootInvalid(string root_name, bool invalid)
    {
        var root = kx_uo.GetObject(root_name);
        return root != null && kx_uo.FindChild(root, "Panel", reflexive: true) != null;
    }

    public bool PlaySe(bool is_loop) => PlaySe(m_root, is_loop);

    public bool PlaySe(string child_name, bool is_loop) => PlaySe(GetChild(child_name), is_loop);

    /// <summary>Plays the object's own sound, unless it is already playing.</summary>
    public static bool PlaySe(SceneObject? obj, bool is_loop)
    {
        var source = obj == null ? null : obj.Get<AudioSource>();
        if (source == null || source.IsPlaying)
            return false;

        source.Loop = is_loop;
        source.Play();
        return true;
    }

    public static void SetGauge(Sprite sprite, int val, int val_max, bool dir_x) =>
        SetGauge(sprite, val_max < 1 ? 0 : (float)val / val_max, dir_x);

    /// <summary>
    /// Crops the sprite to a fraction of its size. The visible part starts at the sprite's left or bottom edge, or at
    /// the opposite edge if the pivot is there.
    /// </summary>
    public static void SetGauge(Sprite sprite, float rate, bool dir_x)
    {
        // Use a slider, because scaling would distort the sprite's round ends.
        var gauge = sprite.Get<Slider>();
        if (gauge == null)
        {
            gauge = sprite.Self.Add<Slider>();
            gauge.Fill = sprite;
        }

        gauge.From = GetGaugeStart(sprite.Pivot, dir_x);
        gauge.Value = rate;
    }

    static Side GetGaugeStart(Pivot pivot, bool isHorizontal)
    {
        if (isHorizontal)
            return pivot is Pivot.Right or Pivot.TopRight or Pivot.BottomRight ? Side.Right : Side.Left;
        return pivot is Pivot.Top or Pivot.TopLeft or Pivot.TopRight ? Side.Top : Side.Bottom;
    }

    T? GetChildComponent<T>(string child_name) where T : Component
    {
        var child = GetChild(child_name);
        return child == null ? null : child.Get<T>();
    }

    internal static void SetDescendantsActive(SceneObject root, bool active)
    {
        foreach (var child in root.Children)
        {
            child.SetActive(active);
            SetDescendantsActive(child, active);
        }
    }

    static void SetWidgetBrightness(Widget? widget, float val)
    {
        if (widget == null)
            return;
        var color = widget.Color;
        SetColorBrightness(ref color, val);
        widget.Color = color;
    }
}

namespace Velmira;

/// <summary>Works on the named children of one object. What is missing is passed over.</summary>
public class kx_UiControl
{
    SceneObject? m_root;

    public void Init(SceneObject root) => m_root = root;

    public SceneObject? GetRoot() => m_root;

    public bool IsEnable() => m_root != null;

    /// <summary>A direct child, or null.</summary>
    public SceneObject? GetChild(string name) => m_root == null ? null : kx_uo.FindChild(m_root, name, false);

    /// <summary>Everything below the root, but not the root itself.</summary>
    public void SetActive(bool active)
    {
        if (m_root != null)
            SetChildrenActive(m_root, active);
    }

    /// <param name="under_set">Everything below the child too.</param>
    public bool SetActive(string child_name, bool active, bool under_set = true)
    {
        var child = GetChild(child_name);
        if (child == null)
            return false;
        if (under_set)
            SetChildrenActive(child, active);
        child.SetActive(active);
        return true;
    }

    /// <summary>The children that are named <paramref name="tag_name"/> and a number.</summary>
    public void SetActive(string tag_name, int number_head, int number_tail, bool active, bool under_set)
    {
        for (int i = number_head; i <= number_tail; i++)
            SetActive(tag_name + i, active, under_set);
    }

    public void SetActiveAll(bool active) => SetActiveAll(m_root, active);

    /// <summary>The object and everything below it.</summary>
    public static void SetActiveAll(SceneObject? root, bool active)
    {
        if (root == null)
            return;
        SetChildrenActive(root, active);
        root.SetActive(active);
    }

    public bool ChangeSprite(string child_name, string sprite_name)
    {
        var child = GetChild(child_name);
        var sprite = child == null ? null : child.Get<Sprite>();
        if (sprite == null)
            return false;
        sprite.SpriteName = sprite_name;
        return true;
    }

    public bool ChangeLabel(string child_name, string text) => SetLabel(GetChild(child_name), text);

    /// <summary>Writes on the object's label, else on that of its child "Label".</summary>
    public static bool SetLabel(SceneObject? obj, string text)
    {
        if (obj == null)
            return false;
        var label = obj.Get<Label>();
        if (label == null)
        {
            var child = kx_uo.FindChild(obj, "Label", false);
            label = child == null ? null : child.Get<Label>();
        }
        if (label == null)
            return false;
        label.Text = text;
        return true;
    }

    /// <summary>Shows the child with everything below it and plays the clip; false when there is no such clip.</summary>
    public bool PlayAnim(string child_name, string anim_name)
    {
        var child = GetChild(child_name);
        if (child == null)
            return false;
        SetActiveAll(child, true);
        var player = child.Get<AnimPlayer>();
        return player != null && player.Play(anim_name);
    }

    /// <summary>Plays the first clip and gives the child.</summary>
    public SceneObject? PlayAnim(string child_name)
    {
        var child = GetChild(child_name);
        var player = child == null ? null : child.Get<AnimPlayer>();
        if (player != null)
            player.Play();
        return child;
    }

    public bool IsPlayAnim(string child_name)
    {
        var child = GetChild(child_name);
        var player = child == null ? null : child.Get<AnimPlayer>();
        return player != null && player.Playing;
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

    /// <summary>The object and all that is switched on below it.</summary>
    public static void SetBrightnessAll(SceneObject obj, float val)
    {
        SetBrightness(obj, val);
        foreach (var child in obj.Children)
        {
            if (child.Active)
                SetBrightnessAll(child, val);
        }
    }

    /// <summary>The same colour, opaque, with its value multiplied.</summary>
    public static void SetColorBrightness(ref Color color, float val) =>
        color = ColorHSV.FromHsv(color.h(), color.s(), (int)(color.v() * val));

    /// <summary>Whether the object of that name has a "Panel" below it, by which a <see cref="kx_UiHelper"/> can hide it.</summary>
    /// <param name="invalid">Changes nothing.</param>
    public static bool SetRootInvalid(string root_name, bool invalid)
    {
        var root = kx_uo.GetObject(root_name);
        return root != null && kx_uo.FindChild(root, "Panel", true) != null;
    }

    public bool PlaySe(bool is_loop) => PlaySe(m_root, is_loop);

    public bool PlaySe(string child_name, bool is_loop) => PlaySe(GetChild(child_name), is_loop);

    /// <summary>Plays the object's own source, unless it plays already.</summary>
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
    /// Shows a part of the sprite, from the left or from below, or from the other end where its pivot lies there. A stretched
    /// one would lose its round ends.
    /// </summary>
    public static void SetGauge(Sprite sprite, float rate, bool dir_x)
    {
        var gauge = sprite.Get<Slider>();
        if (gauge == null)
        {
            gauge = sprite.Self.Add<Slider>();
            gauge.Fill = sprite;
        }
        gauge.From = dir_x
            ? sprite.Pivot is Pivot.Right or Pivot.TopRight or Pivot.BottomRight ? Side.Right : Side.Left
            : sprite.Pivot is Pivot.Top or Pivot.TopLeft or Pivot.TopRight ? Side.Top : Side.Bottom;
        gauge.Value = rate;
    }

    static void SetChildrenActive(SceneObject root, bool active)
    {
        foreach (var child in root.Children)
        {
            child.SetActive(active);
            SetChildrenActive(child, active);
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

namespace Velmira;

/// <summary>Small aids that every screen uses.</summary>
public static class Common
{
    /// <summary>Width and height of a whole-body picture, to which the sizes on the screens refer.</summary>
    public const int CHAR_ORIGIN_SIZE = 1024;

    /// <summary>The long side of the screen over its short one.</summary>
    public static float GetAspect() => (float)Screen.Height / Screen.Width;

    public static bool IsScreenPortrait() => GetAspect() >= 1;

    /// <summary>The size of a text that is a part of the screen's short side.</summary>
    public static int GetScreenFontSize(int divisor) => Math.Min(Screen.Width, Screen.Height) / divisor;

    public static int CalcAnchorPos(UiRoot root, float pos_y) => kx_UiAnchor.CalcAnchorPos(root, pos_y);

    public static void BringAnchorPosY(UiRoot root, SceneObject element) => kx_UiAnchor.BringAnchorPosY(root, element);

    public static void AspectAnchorPosY(UiRoot root, SceneObject element) =>
        element.Position = element.Position with { Y = element.Position.Y * GetStretchRatio(root) };

    public static void ResizeObject(UiRoot root, SceneObject element)
    {
        float ratio = GetStretchRatio(root);
        element.Scale = element.Scale with { X = element.Scale.X * ratio, Y = element.Scale.Y * ratio };
    }

    /// <summary>Makes objects smaller where the screen is less tall than the design.</summary>
    public static void ShrinkToScreen(UiRoot root, params SceneObject[] elements)
    {
        if (GetStretchRatio(root) >= 1)
            return;
        foreach (var element in elements)
            ResizeObject(root, element);
    }

    /// <summary>How much taller the screen is than the design, at the same width.</summary>
    public static float GetStretchRatio(UiRoot root) =>
        GetAspect() / ((float)root.ManualHeight / root.ManualWidth);

    /// <summary>Shows a character at a size, moved by an offset that refers to the whole-body picture.</summary>
    public static void SetTrimmingTexture(
        SceneObject? holder, Picture picture, Texture? texture, int dsp_size, int offset_x, int offset_y)
    {
        float scale = (float)dsp_size / CHAR_ORIGIN_SIZE;
        if (holder != null)
            holder.Position += new System.Numerics.Vector3(offset_x * scale, offset_y * scale, 0);
        picture.Texture = texture;
        if (texture == null)
            return;
        picture.Width = (int)(texture.Width * scale);
        picture.Height = (int)(texture.Height * scale);
    }

    /// <summary>Shows a texture when there is one, and else leaves the picture as it is.</summary>
    public static void SetTexture(Picture picture, Texture? texture)
    {
        if (texture != null)
            picture.Texture = texture;
    }

    /// <summary>Shows the icon of a card (item type 3) or of any other item that a player can get. What the tables don't know has none.</summary>
    public static void SetIconAtlas(Sprite sprite, int item_type, string item_id)
    {
        if (sprite == null)
            return;
        if (item_type == ItemKind.Card)
        {
            CharacterData.SetIconAtlasInMaster(sprite, item_id);
            return;
        }
        if (!Logined.Instance.IsLogined)
            return;
        string path = WebMasterData.Instance.GetItemPath(item_id);
        if (path != "")
            CardIcon.Instance.SetEtcIcon(sprite, path);
        else
            // Rows and dialogs may have shown something else before.
            sprite.SpriteName = "";
    }

    /// <summary>Puts the ground of the home screen behind everything: the downloaded one, else that which the game brings.</summary>
    public static void AddHomeBackground(SceneObject parent)
    {
        var template = AssetBundleLoader.GetInstance().Load<SceneObject>("HomeBg", "HomeBg");
        if (template == null)
            template = Resources.Load<SceneObject>("BundlePrefab/HomeBg");
        template.Clone().SetParent(parent);
    }

    public static void SetColorUIButton(Button button, float r, float g, float b, float a)
    {
        button.Normal = button.Hover = button.Pressed = new Color(r, g, b, a);
        button.Apply();
    }

    /// <summary>
    /// The share of the way to a target that an approach by <paramref name="rate"/> each 1/60 second covers in
    /// <paramref name="delta_time"/> seconds.
    /// </summary>
    public static float ReviseRateAdjust(float rate, float delta_time)
    {
        if (rate > 1)
            return 1;
        float frameCount = delta_time / (1 / 60f);
        float remaining = 1;
        for (; frameCount >= 1; frameCount--)
            remaining -= remaining * rate;
        return 1 - remaining + (frameCount * rate * remaining);
    }

    public static void PlaySe(string name)
    {
        if (kx_SystemSound.Instance != null)
            kx_SystemSound.Instance.PlaySe(name);
    }

    /// <summary>Changes the music; the old one fades out.</summary>
    public static void PlayBgm(string name)
    {
        if (kx_SystemSound.Instance != null)
            kx_SystemSound.Instance.PlayBgm(name, false);
    }
}

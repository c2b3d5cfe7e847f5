namespace Velmira;

/// <summary>Helpers used by all screens.</summary>
public static class Common
{
    /// <summary>Width and height of a full-body texture, in pixels.</summary>
    public const int CHAR_ORIGIN_SIZE = 1024;

    /// <summary>Returns the screen's height divided by its width.</summary>
    public static float GetAspect() => (float)Screen.Height / Screen.Width;

    public static bool IsScreenPortrait() => GetAspect() >= 1;

    /// <summary>Returns the shorter side of the screen divided by the given number, for use as a font size.</summary>
    public static int GetScreenFontSize(int divisor) => Math.Min(Screen.Width, Screen.Height) / divisor;

    public static int CalcAnchorPos(UiRoot root, float pos_y) => kx_UiAnchor.CalcAnchorPos(root, pos_y);

    public static void BringAnchorPosY(UiRoot root, SceneObject element) => kx_UiAnchor.BringAnchorPosY(root, element);

    /// <summary>Anchors a dialog's elements and resizes its frame to keep the margin above the head.</summary>
    public static void AnchorDialog(UiRoot root, Sprite frame, SceneObject head, SceneObject[] elements)
    {
        int oldHeadY = (int)head.Position.Y;
        int marginAboveHead = (frame.Height / 2) - oldHeadY;
        foreach (var element in elements)
            BringAnchorPosY(root, element);

        int newHeadY = (int)head.Position.Y;
        frame.Height = 2 * (newHeadY + marginAboveHead);
    }

    /// <summary>Scales the Y position of an object in proportion to the screen height.</summary>
    public static void AspectAnchorPosY(UiRoot root, SceneObject element) =>
        element.Position = element.Position with { Y = element.Position.Y * GetStretchRatio(root) };

    /// <summary>Scales an object in proportion to the screen height.</summary>
    public static void ResizeObject(UiRoot root, SceneObject element)
    {
        float ratio = GetStretchRatio(root);
        element.Scale = element.Scale with { X = element.Scale.X * ratio, Y = element.Scale.Y * ratio };
    }

    /// <summary>Scales objects down if the screen is proportionally shorter than the design.</summary>
    public static void ShrinkToScreen(UiRoot root, params SceneObject[] elements)
    {
        if (GetStretchRatio(root) >= 1)
            return;
        foreach (var element in elements)
            ResizeObject(root, element);
    }

    /// <summary>Returns the screen's height-to-width ratio divided by the design's. Over 1 on tall screens.</summary>
    public static float GetStretchRatio(UiRoot root) =>
        GetAspect() / ((float)root.ManualHeight / root.ManualWidth);

    /// <summary>
    /// Displays a full-body texture scaled to the given size. The offset is in pixels of the unscaled texture.
    /// </summary>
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

    /// <summary>Sets the texture, unless it's null.</summary>
    public static void SetTexture(Picture picture, Texture? texture)
    {
        if (texture != null)
            picture.Texture = texture;
    }

    /// <summary>Displays the icon of a card or item, or no icon if the ID isn't in the master data.</summary>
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
            // Clear the previous item's icon.
            sprite.SpriteName = "";
    }

    /// <summary>Adds the background of the home screen. Prefers the downloaded version over the built-in one.</summary>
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
    /// Converts an easing rate for 60 fps to the given frame time. The rate is the fraction of the remaining distance
    /// covered in each frame.
    /// </summary>
    public static float ReviseRateAdjust(float rate, float delta_time)
    {
        if (rate > 1)
            return 1;

        float framesLeft = delta_time / Clock.FrameLength;
        float remainingDistance = 1;
        for (; framesLeft >= 1; framesLeft--)
            remainingDistance -= rate * remainingDistance;

        float coveredInWholeFrames = 1 - remainingDistance;
        float coveredInPartialFrame = framesLeft * rate * remainingDistance;
        return coveredInWholeFrames + coveredInPartialFrame;
    }

    public static void PlaySe(string name)
    {
        if (kx_SystemSound.Instance != null)
            kx_SystemSound.Instance.PlaySe(name);
    }

    public static void ApplyVolumes(kx_SystemSound sound)
    {
        var user = UserPrefs.Instance.User;
        sound.SetVolumeBgm(user.BGMVolume / (float)UserData.MaxVolume);
        sound.SetVolumeSe(user.SEVolume / (float)UserData.MaxVolume);
        sound.SetVolumeVoice(user.VoiceVolume / (float)UserData.MaxVolume);
    }

    /// <summary>Starts background music. The previous music fades out.</summary>
    public static void PlayBgm(string name)
    {
        if (kx_SystemSound.Instance != null)
            kx_SystemSound.Instance.PlayBgm(name, force_stop: false);
    }
}

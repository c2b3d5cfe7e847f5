namespace Platform;

/// <summary>Shows an image from an atlas. Images with a border in the atlas are stretched as nine-patches.</summary>
public sealed class Sprite : Widget
{
    Atlas atlas;
    string spriteName = "";
    bool pressed;
    SpriteInfo? info;
    bool isInfoValid;

    public Atlas Atlas
    {
        get => atlas;
        set
        {
            atlas = value;
            isInfoValid = false;
        }
    }

    /// <summary>Name of the image in the atlas. If the atlas has no such image, nothing is drawn.</summary>
    public string SpriteName
    {
        get => spriteName;
        set
        {
            spriteName = value ?? "";
            isInfoValid = false;
        }
    }

    /// <summary>
    /// Whether the sprite is pressed. It then shows the image whose name ends in "_on", and child objects move down.
    /// Stays false if the atlas has no such image.
    /// </summary>
    internal bool Pressed
    {
        get => pressed;
        set
        {
            pressed = value && FindPressedImage() != null;
            isInfoValid = false;
            DrawList.InvalidateAppearance();
        }
    }

    /// <summary>The image that is currently drawn, or null.</summary>
    internal SpriteInfo? Info
    {
        get
        {
            if (!isInfoValid)
            {
                var pressedImage = pressed ? FindPressedImage() : null;
                info = pressedImage ?? atlas?.Find(spriteName);
                isInfoValid = true;
            }

            return info;
        }
    }

    internal override Texture? SourceTexture => atlas?.Texture;

    private protected override (int Width, int Height) NaturalSize => Info == null ? (0, 0) : (Info.Width, Info.Height);

    /// <summary>Resizes the widget to the size of its image.</summary>
    public void MakePixelPerfect()
    {
        if (Info != null)
            (Width, Height) = NaturalSize;
    }

    SpriteInfo? FindPressedImage() => atlas?.Find(spriteName + "_on");
}

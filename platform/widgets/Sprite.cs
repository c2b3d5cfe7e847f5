namespace Platform;

/// <summary>A picture out of an atlas. Pictures with a border there stretch as nine patches.</summary>
public sealed class Sprite : Widget
{
    Atlas atlas;
    string spriteName = "";
    bool pressed;
    SpriteInfo? info;
    bool known;

    public Atlas Atlas
    {
        get => atlas;
        set => (atlas, known) = (value, false);
    }

    /// <summary>An unknown name draws nothing.</summary>
    public string SpriteName
    {
        get => spriteName;
        set => (spriteName, known) = (value ?? "", false);
    }

    /// <summary>Shows the atlas's "_on" picture of the sprite, if there is one, and sinks what lies on it.</summary>
    internal bool Pressed
    {
        get => pressed;
        set
        {
            pressed = value && atlas?.Find(spriteName + "_on") != null;
            known = false;
            DrawList.ShadesChanged();
        }
    }

    /// <summary>What is drawn now.</summary>
    internal SpriteInfo? Info
    {
        get
        {
            if (!known)
            {
                info = (pressed ? atlas?.Find(spriteName + "_on") : null) ?? atlas?.Find(spriteName);
                known = true;
            }
            return info;
        }
    }

    internal override Texture? Source => atlas?.Texture;

    private protected override (int Width, int Height) NaturalSize => Info == null ? (0, 0) : (Info.Width, Info.Height);

    /// <summary>Takes the size of the picture.</summary>
    public void MakePixelPerfect()
    {
        if (Info != null)
            (Width, Height) = NaturalSize;
    }
}

namespace Platform;

/// <summary>Something to click, with colours for its states on the widget of the same object.</summary>
public sealed class Button : Component
{
    /// <summary>How far a pressed button's caption and icon move down, in units.</summary>
    internal const float Sink = 5;

    public Event Click = new();

    string normalSprite = "";
    Color? own;
    bool pressed;

    /// <summary>Setting it also sets the name of the object's sprite.</summary>
    public string NormalSprite
    {
        get => normalSprite;
        set
        {
            normalSprite = value ?? "";
            ShowNormalSprite();
        }
    }

    /// <summary>A colour with alpha 0 is not set: the widget keeps its own.</summary>
    public Color Normal { get; set; }

    public Color Hover { get; set; }

    public Color Pressed { get; set; }

    /// <summary>Writes the colour of the present state to the widget.</summary>
    public void Apply()
    {
        var widget = Get<Widget>();
        if (widget == null)
            return;
        var wanted = pressed ? Pressed : Normal;
        if (wanted.A != 0)
        {
            own ??= widget.Color;
            widget.Color = wanted;
        }
        else if (own is { } color)
        {
            widget.Color = color;
            own = null;
        }
    }

    internal void Press(bool on)
    {
        if (pressed == on)
            return;
        pressed = on;
        var sprite = Get<Sprite>();
        if (sprite != null)
            sprite.Pressed = on;
        Apply();
    }

    protected override void OnCreate() => ShowNormalSprite();

    protected override void OnDisable() => Press(false);

    void ShowNormalSprite()
    {
        var sprite = normalSprite.Length > 0 && Self != null ? Get<Sprite>() : null;
        if (sprite != null)
            sprite.SpriteName = normalSprite;
    }
}

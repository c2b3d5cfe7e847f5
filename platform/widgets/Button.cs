namespace Platform;

/// <summary>A clickable button. Can change the colour of the widget on the same object while it is pressed.</summary>
public sealed class Button : Component
{
    /// <summary>How far a pressed button's caption and icon move down, in units.</summary>
    internal const float PressOffset = 5;

    public Event Click = new();

    string normalSprite = "";
    Color? ownColor;
    bool pressed;

    /// <summary>Name of the button's sprite. Setting it also changes the sprite on the object.</summary>
    public string NormalSprite
    {
        get => normalSprite;
        set
        {
            normalSprite = value ?? "";
            ShowNormalSprite();
        }
    }

    /// <summary>Colour of the widget in the normal state. Alpha 0 means that the widget keeps its own colour.</summary>
    public Color Normal { get; set; }

    public Color Hover { get; set; }

    public Color Pressed { get; set; }

    /// <summary>Applies the colour for the current state to the widget.</summary>
    public void Apply()
    {
        var widget = Get<Widget>();
        if (widget == null)
            return;
        var wanted = pressed ? Pressed : Normal;
        if (wanted.A != 0)
        {
            ownColor ??= widget.Color;
            widget.Color = wanted;
        }
        else if (ownColor is { } color)
        {
            widget.Color = color;
            ownColor = null;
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

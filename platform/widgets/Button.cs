namespace Platform;

/// <summary>A clickable button. Can change the color of the widget on the same object while it is pressed.</summary>
public sealed class Button : Component
{
    /// <summary>How far a pressed button's caption and icon move down, in units.</summary>
    internal const float PressOffset = 5;

    public Event Click = new();

    string normalSprite = "";

    /// <summary>The widget's color before the button changed it, or null if the button hasn't changed it.</summary>
    Color? originalColor;
    bool pressed;

    /// <summary>Name of the image to show. Setting it also changes the sprite on the same object.</summary>
    public string NormalSprite
    {
        get => normalSprite;
        set
        {
            normalSprite = value ?? "";
            ShowNormalSprite();
        }
    }

    /// <summary>Color of the widget while the button isn't pressed. With alpha 0, the widget keeps its color.</summary>
    public Color Normal { get; set; }

    public Color Hover { get; set; }

    public Color Pressed { get; set; }

    /// <summary>Applies the color for the current state to the widget.</summary>
    public void Apply()
    {
        var widget = Get<Widget>();
        if (widget == null)
            return;

        var stateColor = pressed ? Pressed : Normal;
        bool hasStateColor = stateColor.A != 0;
        if (hasStateColor)
        {
            originalColor ??= widget.Color;
            widget.Color = stateColor;
        }
        else if (originalColor is { } color)
        {
            widget.Color = color;
            originalColor = null;
        }
    }

    internal void SetPressed(bool isPressed)
    {
        if (pressed == isPressed)
            return;

        pressed = isPressed;
        var sprite = Get<Sprite>();
        if (sprite != null)
            sprite.Pressed = isPressed;
        Apply();
    }

    protected override void OnCreate() => ShowNormalSprite();

    protected override void OnDisable() => SetPressed(false);

    void ShowNormalSprite()
    {
        var sprite = normalSprite.Length > 0 && Self != null ? Get<Sprite>() : null;
        if (sprite != null)
            sprite.SpriteName = normalSprite;
    }
}

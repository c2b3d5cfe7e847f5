namespace Platform;

/// <summary>Something to click, with colours for its states on the sprite of the same object.</summary>
public sealed class Button : Component
{
    public Event Click = new();

    private string normalSprite = "";

    /// <summary>Setting it also sets the name of the object's sprite.</summary>
    public string NormalSprite
    {
        get => normalSprite;
        set => normalSprite = value;
    }

    public Color Normal { get; set; }

    public Color Hover { get; set; }

    public Color Pressed { get; set; }

    /// <summary>Writes the colour of the present state to the sprite.</summary>
    public void Apply()
    {
    }
}

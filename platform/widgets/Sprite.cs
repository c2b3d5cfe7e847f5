namespace Platform;

/// <summary>A picture out of an atlas. Pictures with a border there stretch as nine patches.</summary>
public sealed class Sprite : Widget
{
    public Atlas Atlas { get; set; }

    public string SpriteName { get; set; } = "";

    /// <summary>Takes the size of the picture.</summary>
    public void MakePixelPerfect()
    {
    }
}

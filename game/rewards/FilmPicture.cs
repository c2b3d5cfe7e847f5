namespace Velmira;

/// <summary>A picture of a <see cref="Film"/> that comes from the download.</summary>
public sealed class FilmPicture : Component
{
    /// <summary>Bundle and name, like "Character/CHA_full_0001_b".</summary>
    public string Source = "";

    public Picture Picture;
}

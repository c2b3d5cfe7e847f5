namespace Velmira;

/// <summary>A downloaded image in a <see cref="Film"/>.</summary>
public sealed class FilmPicture : Component
{
    /// <summary>Bundle and name of the image, for example "Character/CHA_full_0001_b".</summary>
    public string Source = "";

    public Picture Picture;
}

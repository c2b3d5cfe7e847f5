namespace Velmira.Packer;

/// <summary>A place on stage. The one in the center is on a riser behind the others.</summary>
sealed record Place(string Name, int X, int Y)
{
    public static readonly Place Center = new("center", 0, 130), Left = new("left", -240, -46), Right = new("right", 240, -46);

    /// <summary>The place to go to when the idols change places.</summary>
    public Place Next => Name switch { "center" => Right, "right" => Left, _ => Center };
}

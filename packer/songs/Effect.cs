namespace Velmira.Packer;

/// <summary>An effect on stage.</summary>
/// <param name="Name">Name of its template.</param>
/// <param name="Layer">1 is at the far end of the hall, 2 behind the idols, and 3 in front of them.</param>
sealed record Effect(string Name, int X, int Y, double Scale = 1, int Layer = 2)
{
    /// <summary>The lights in the hall, which are visible from the start.</summary>
    public static readonly Effect[] HallLights =
    [
        new("pne_018", -270, 300, 0.8, Layer: 1), new("pne_018", -170, 380, 0.5, Layer: 1), new("pne_018", 180, 350, 0.7, Layer: 1),
        new("pne_018", 282, 240, 0.9, Layer: 1), new("pne_018", -292, 90, 0.6, Layer: 1), new("pne_018", 250, 60, 0.5, Layer: 1),
    ];

    /// <summary>The effects of the last note.</summary>
    public static readonly Effect[] Finale = [new("pne_003_6", -210, -240), new("pne_003_6", 210, -240)];

    public static IEnumerable<ContentError> FindMissing(SourceFolder sources) =>
        from effect in Section.All.SelectMany(section => section.Effects).Concat(HallLights).Concat(Finale).DistinctBy(effect => effect.Name)
        let file = sources.At($"Resources/Rhythm/2D/{effect.Name}.xml")
        where !File.Exists(file)
        select new ContentError(file, "songs use this effect, but it doesn't exist");
}

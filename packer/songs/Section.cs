using static Velmira.Packer.HitSound;
using static Velmira.Packer.NoteColor;

namespace Velmira.Packer;

/// <summary>A section of a song. It determines the colors and sounds of the notes, and the effects on stage.</summary>
/// <param name="BeatSound">The sound of normal notes that are on a beat.</param>
/// <param name="Effects">Effects that appear when the section starts and stay until the end of the song.</param>
sealed record Section(string Name, NoteColor RightColor, NoteColor LeftColor, string BeatSound, params Effect[] Effects)
{
    static readonly Section Chorus = new("chorus", Pink, Blue, Snare,
        new("pne_003_2", 0, 0), new("pve_002_2", 284, 170, Scale: 1.2), new("pve_002_4", -284, 200, Scale: 1.2));

    static readonly Section LastChorus = new("chorus2", Yellow, Purple, Snare,
        new("pve_002_5", 0, 0), new("pne_003_3", -250, -240), new("pne_003_3", 250, -240));

    public static readonly Section[] All =
    [
        new("intro", Pink, Blue, Clap),
        new("verse", Pink, Blue, Clap, new("pve_002_1", -292, 20), new("pve_002_3", 292, 60)),
        new("rise", Orange, Green, Clap, new("pne_003_1", -330, -610), new("pne_003_5", 330, -610)),
        Chorus,
        Chorus with { Name = "chorus1" },
        LastChorus,
        LastChorus with { Name = "goodnight", BeatSound = Clap },
        new("outro", Yellow, Purple, Clap, new Effect("pve_002_6", 0, 0, Layer: 3)),
    ];
}

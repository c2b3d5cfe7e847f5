using System.Numerics;

namespace Velmira;

/// <summary>Debug text that shows how the last tap was judged.</summary>
public partial class RhythmPart
{
    const int DebugFontDivisor = 27;

    public bool DebugInfoDsp = true;

    Label? debugLabel;

    void CreateDebugLabel()
    {
        // Fractions of the screen height.
        const float Middle = 0.925f, Height = 0.05f;

        var line = new SceneObject("DebugInfo");
        line.SetParent(RhythmMarkerRoot.Parent);
        line.Position = new Vector3(0, Screen.Height * (0.5f - Middle), 0);

        debugLabel = line.Add<Label>();
        debugLabel.Width = Screen.Width;
        debugLabel.Height = (int)(Screen.Height * Height);
        debugLabel.FontSize = Common.GetScreenFontSize(DebugFontDivisor);
        // Placeholder shown until the first tap.
        debugLabel.Text = "Judge=0  : 0.00000 CNT Se=0";
    }

    void UpdateDebugLabel(ButtonT note, float framesEarly, SuccessT grade)
    {
        if (debugLabel != null)
            debugLabel.Text = $"Judge={Notes.IndexOf(note)} {note.Tag} : {framesEarly:F5} {grade} Se={note.SeIdx}";
    }
}

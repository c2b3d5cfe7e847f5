using System.Numerics;

namespace Velmira;

/// <summary>A line for developers that tells how the last tap was judged.</summary>
public partial class RhythmPart
{
    const int DebugFontDivisor = 27;

    public bool DebugInfoDsp = true;

    Label? debugLine;

    void AddDebugLine()
    {
        const float Middle = 0.925f, Height = 0.05f;
        var line = new SceneObject("DebugInfo");
        line.SetParent(RhythmMarkerRoot.Parent);
        line.Position = new Vector3(0, Screen.Height * (0.5f - Middle), 0);
        debugLine = line.Add<Label>();
        (debugLine.Width, debugLine.Height) = (Screen.Width, (int)(Screen.Height * Height));
        debugLine.FontSize = Common.GetScreenFontSize(DebugFontDivisor);
        // Until the first tap.
        debugLine.Text = "Judge=0  : 0.00000 CNT Se=0";
    }

    void ShowDebugLine(ButtonT note, float early, SuccessT grade)
    {
        if (debugLine != null)
            debugLine.Text = $"Judge={Notes.IndexOf(note)} {note.Tag} : {early:F5} {grade} Se={note.SeIdx}";
    }
}

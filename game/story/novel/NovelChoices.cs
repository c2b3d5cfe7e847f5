using System.Numerics;

namespace Velmira;

/// <summary>Lets the player choose how the story continues.</summary>
public class NovelChoices : Component
{
    const float CenterY = -60, RowHeight = 110;

    /// <summary>
    /// Number of frames during which taps are ignored, because they were probably meant to skip the text.
    /// </summary>
    const int IgnoredFrames = 18;

    /// <summary>Contains the rows. Unused rows are hidden.</summary>
    public Grid List;

    int shownAtFrame;

    /// <summary>Index of the chosen row, or -1 if the player hasn't chosen yet.</summary>
    public int ChosenRow { get; private set; }

    /// <param name="highlightedRow">Index of a row to show in pink, or -1.</param>
    public void Ask(List<string> choices, int highlightedRow)
    {
        ChosenRow = -1;
        shownAtFrame = Clock.Frame;

        var rows = List.Self;
        for (int i = 0; i < rows.ChildCount; i++)
        {
            var row = rows.Child(i);
            row.SetActive(i < choices.Count);
            row.FindChild("highlight").SetActive(i == highlightedRow);
            if (i < choices.Count)
            {
                foreach (var label in row.GetAll<Label>(includeHidden: true))
                    label.Text = choices[i];
            }
        }

        List.Reposition();
        float firstRowY = CenterY + RowHeight / 2 * (choices.Count - 1);
        rows.Position = new Vector3(0, firstRowY, 0);

        Self.SetActive(true);
    }

    public void PushChoice(SceneObject row)
    {
        if (ChosenRow >= 0 || Clock.Frame - shownAtFrame < IgnoredFrames)
            return;
        Common.PlaySe("SE_OK");
        ChosenRow = row.Index;
    }
}

using System.Numerics;

namespace Velmira;

/// <summary>Asks the reader how a story goes on.</summary>
public class NovelChoices : Component
{
    /// <summary>The middle of the rows, and the distance of two.</summary>
    const float CenterY = -60, RowHeight = 110;

    /// <summary>So long a tap was still meant for the text.</summary>
    const int IgnoredFrames = 18;

    /// <summary>Holds a row for each possible choice.</summary>
    public Grid List;

    int shownFrame;

    /// <summary>The chosen row; -1 before.</summary>
    public int ChosenRow { get; private set; }

    public void Ask(List<string> choices)
    {
        (ChosenRow, shownFrame) = (-1, Clock.Frame);
        var rows = List.Self;
        for (int i = 0; i < rows.ChildCount; i++)
        {
            rows.Child(i).SetActive(i < choices.Count);
            if (i < choices.Count)
                rows.Child(i).GetInChildren<Label>(hidden: true).Text = choices[i];
        }
        List.Reposition();
        rows.Position = new Vector3(0, CenterY + RowHeight / 2 * (choices.Count - 1), 0);
        Self.SetActive(true);
    }

    public void PushChoice(SceneObject row)
    {
        if (ChosenRow >= 0 || Clock.Frame - shownFrame < IgnoredFrames)
            return;
        Common.PlaySe("SE_OK");
        ChosenRow = row.Index;
    }
}

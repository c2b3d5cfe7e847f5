using System.Numerics;

namespace Velmira;

/// <summary>A picture that is covered by nine missions.</summary>
public sealed class MissionPicture : Component
{
    const int ColumnCount = 3;

    /// <summary>Clips the picture.</summary>
    public Panel Frame;

    public Picture Picture;

    /// <summary>Parent of the cells. The first one is the template for the others.</summary>
    public SceneObject Cells;

    public TweenPosition Slide;

    public MissionCell Cell(int index) => Cells.Child(index).Get<MissionCell>();

    public void Show(List<MissionPanelData.CellT> missions)
    {
        var size = Cell(0).Cover;
        for (int i = 0; i < missions.Count; i++)
        {
            if (i > 0)
                Cells.Child(0).Clone().SetParent(Cells);
            int column = i % ColumnCount, row = i / ColumnCount;
            Cells.Child(i).Position = new Vector3(size.Width * (column - 1), size.Height * (1 - row), 0);
        }
        for (int i = 0; i < missions.Count; i++)
            Cell(i).Show(missions[i]);
    }
}

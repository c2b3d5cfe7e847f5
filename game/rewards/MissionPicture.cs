using System.Numerics;

namespace Velmira;

/// <summary>A picture that is covered by nine missions.</summary>
public sealed class MissionPicture : Component
{
    const int ColumnCount = 3, CenterColumn = 1, CenterRow = 1;

    /// <summary>Clips the picture.</summary>
    public Panel Frame;

    public Picture Picture;

    /// <summary>Parent of the cells. The first one is the template for the others.</summary>
    public SceneObject Cells;

    public TweenPosition Slide;

    public MissionCell Cell(int index) => Cells.Child(index).Get<MissionCell>();

    public void Show(List<MissionPanelData.CellT> missions)
    {
        CreateCells(missions.Count);
        for (int i = 0; i < missions.Count; i++)
            Cell(i).Show(missions[i]);
    }

    void CreateCells(int count)
    {
        var size = Cell(0).Cover;
        for (int i = 0; i < count; i++)
        {
            if (i > 0)
                Cells.Child(0).Clone().SetParent(Cells);

            int columnsFromCenter = (i % ColumnCount) - CenterColumn;
            int rowsFromCenter = (i / ColumnCount) - CenterRow;
            Cells.Child(i).Position = new Vector3(size.Width * columnsFromCenter, -size.Height * rowsFromCenter, 0);
        }
    }
}

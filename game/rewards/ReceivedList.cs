using System.Numerics;
using net;

namespace Velmira;

/// <summary>List of received presents in a dialog. The rows are smaller if there are many presents.</summary>
public sealed class ReceivedList : Component
{
    const int MinRowHeight = 46, MaxRowHeight = 84, RowGap = 6;

    /// <summary>Shown instead of the list if there is only one present.</summary>
    public ReceivedRow One;

    public Grid Rows;

    /// <param name="height">Height available for all rows.</param>
    public static SceneObject Create(List<PresentInfo> presents, int height)
    {
        var clone = Resources.Load<SceneObject>("Rewards/Received").Clone();
        var list = clone.Get<ReceivedList>();

        list.One.Self.SetActive(presents.Count == 1);
        list.Rows.Self.SetActive(presents.Count > 1);
        if (presents.Count == 1)
            list.One.Show(presents[0]);
        else
            list.Fill(presents, rowHeight: Math.Clamp(height / presents.Count, MinRowHeight, MaxRowHeight));

        return clone;
    }

    void Fill(List<PresentInfo> presents, int rowHeight)
    {
        var rows = Rows.Self;
        while (rows.ChildCount < presents.Count)
            rows.Child(0).Clone().SetParent(rows);

        for (int i = 0; i < presents.Count; i++)
        {
            var row = rows.Child(i).Get<ReceivedRow>();
            row.Show(presents[i]);
            row.Get<Sprite>().Height = rowHeight - RowGap;
            row.Icon.Width = row.Icon.Height = rowHeight - (2 * RowGap);
        }

        Rows.CellHeight = rowHeight;
        rows.Position = new Vector3(0, (presents.Count - 1) * rowHeight / 2f, 0);
    }
}

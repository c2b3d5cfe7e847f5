using System.Numerics;
using net;

namespace Velmira;

/// <summary>What came out of the present box. The fewer presents, the larger they stand there.</summary>
public sealed class ReceivedList : Component
{
    const int LowestRow = 46, HighestRow = 84, Gap = 6;

    public ReceivedRow One;
    public Grid Rows;

    /// <param name="height">The room for all rows.</param>
    public static SceneObject Of(List<PresentInfo> presents, int height)
    {
        var made = Resources.Load<SceneObject>("Rewards/Received").Clone();
        var list = made.Get<ReceivedList>();
        list.One.Self.SetActive(presents.Count == 1);
        list.Rows.Self.SetActive(presents.Count > 1);
        if (presents.Count == 1)
            list.One.Show(presents[0]);
        else
            list.Fill(presents, Math.Clamp(height / presents.Count, LowestRow, HighestRow));
        return made;
    }

    void Fill(List<PresentInfo> presents, int height)
    {
        var all = Rows.Self;
        while (all.ChildCount < presents.Count)
            all.Child(0).Clone().SetParent(all);
        for (int i = 0; i < presents.Count; i++)
        {
            var row = all.Child(i).Get<ReceivedRow>();
            row.Show(presents[i]);
            row.Get<Sprite>().Height = height - Gap;
            row.Icon.Width = row.Icon.Height = height - (2 * Gap);
        }
        Rows.CellHeight = height;
        all.Position = new Vector3(0, (presents.Count - 1) * height / 2f, 0);
    }
}

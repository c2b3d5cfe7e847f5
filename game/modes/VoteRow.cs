namespace Velmira;

/// <summary>A candidate in the list.</summary>
public sealed class VoteRow : Component
{
    const int MaxBarWidth = 228, MinBarWidth = 16;

    public Sprite Medal = null!, Bar = null!;
    public Picture Icon = null!;
    public Label Rank = null!, Name = null!, Count = null!;
    public Button Vote = null!;

    public void Show(VoteData.EntryT entry, Texture? icon)
    {
        Icon.Texture = icon;
        Medal.SpriteName = entry.Medal;
        Rank.Text = entry.GetRankText("位");
        Name.Text = entry.Candidate.name;
        Count.Text = entry.CountText;

        int highestCount = Math.Max(VoteData.EntryList[0].VoteCount, 1);
        long barWidth = (long)MaxBarWidth * entry.VoteCount / highestCount;
        Bar.Self.SetActive(entry.VoteCount > 0);
        Bar.Width = Math.Max((int)barWidth, MinBarWidth);

        ButtonStyle.SetEnabled(Vote, VoteData.IsOpen);
        Vote.Get<Collider>().Enabled = VoteData.IsOpen;
    }
}

namespace Velmira;

/// <summary>A candidate in the list.</summary>
public sealed class VoteRow : Component
{
    const int BarWidth = 228, ShortestBar = 16;

    public Sprite Medal = null!, Bar = null!;
    public Picture Icon = null!;
    public Label Rank = null!, Name = null!, Count = null!;
    public Button Vote = null!;

    public void Show(VoteData.EntryT entry, Texture? icon)
    {
        Icon.Texture = icon;
        Medal.SpriteName = entry.Medal;
        Rank.Text = entry.PlaceIn("位");
        Name.Text = entry.Candidate.name;
        Count.Text = entry.CountText;
        int most = Math.Max(VoteData.EntryList[0].VoteCount, 1);
        Bar.Self.SetActive(entry.VoteCount > 0);
        Bar.Width = Math.Max((int)((long)BarWidth * entry.VoteCount / most), ShortestBar);

        ButtonLook.SetEnabled(Vote, VoteData.IsOpen);
        Vote.Get<Collider>().Enabled = VoteData.IsOpen;
    }
}

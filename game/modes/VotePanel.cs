namespace Velmira;

/// <summary>Panel that shows the selected candidate, with buttons to vote for her.</summary>
public sealed class VotePanel : Component
{
    public Picture Poster = null!;
    public Sprite Medal = null!;
    public Label Rank = null!, Count = null!;
    public Button Vote1 = null!, Vote10 = null!;

    /// <summary>Explains where to get tickets. Shown if the player has none.</summary>
    public SceneObject Hint = null!;

    public void Show(VoteData.EntryT entry, Texture? poster)
    {
        Poster.Texture = poster;
        Medal.SpriteName = entry.Medal;
        Rank.Text = entry.GetRankText(" 位");
        Count.Text = entry.CountText;

        SetEnabled(Vote1, VoteData.TicketCnt >= 1);
        SetEnabled(Vote10, VoteData.TicketCnt >= 10);
        Hint.SetActive(VoteData.TicketCnt == 0);
    }

    static void SetEnabled(Button button, bool isEnabled)
    {
        ButtonStyle.SetEnabled(button, isEnabled);
        button.Get<Collider>().Enabled = isEnabled;
    }
}

namespace Velmira;

/// <summary>The chosen candidate, large, and the ways to vote for her.</summary>
public sealed class VotePanel : Component
{
    static readonly Color greyEdge = new(0.498f, 0.451f, 0.576f);

    public Picture Poster = null!;
    public Sprite Medal = null!;
    public Label Rank = null!, Count = null!;
    public Button Vote1 = null!, Vote10 = null!;

    /// <summary>Tells who has no ticket where to get some.</summary>
    public SceneObject Hint = null!;

    /// <summary>How the buttons look while they can be used.</summary>
    readonly Dictionary<Button, (string Plate, Color Edge)> looks = [];

    public void Show(VoteData.EntryT entry, Texture? poster)
    {
        Common.SetTexture(Poster, poster);
        Medal.SpriteName = entry.Medal;
        Rank.Text = entry.PlaceIn(" 位");
        Count.Text = entry.CountText;
        Enable(Vote1, VoteData.TicketCnt >= 1);
        Enable(Vote10, VoteData.TicketCnt >= 10);
        Hint.SetActive(VoteData.TicketCnt == 0);
    }

    void Enable(Button button, bool on)
    {
        var (plate, caption) = (button.Get<Sprite>(), button.Self.GetInChildren<Label>(hidden: true));
        if (!looks.TryGetValue(button, out var own))
            looks[button] = own = (plate.SpriteName, caption.Outline);
        (plate.SpriteName, caption.Outline) = on ? own : ("btn_off", greyEdge);
        button.Enabled = button.Get<Collider>().Enabled = on;
    }
}

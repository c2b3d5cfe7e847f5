namespace Velmira;

/// <summary>
/// Total points that all players have gathered in an event, and the event's rank among the competing events.
/// </summary>
public sealed class GatherBadge : Component
{
    public Label Points;
    public Sprite Place;

    /// <param name="rank">0 if nobody has gathered points in any event yet.</param>
    public void Show(int points, int rank)
    {
        Points.Text = $"{points:N0}";
        Place.Self.SetActive(rank > 0);
        Place.SpriteName = $"Rank_badge_{rank}";
    }
}

namespace Velmira;

/// <summary>All players' points in one of the gatherings that run side by side, and its place among them.</summary>
public sealed class GatherBadge : Component
{
    public Label Points;
    public Sprite Place;

    /// <param name="rank">0 while nobody has any points.</param>
    public void Show(int points, int rank)
    {
        Points.Text = $"{points:N0}";
        Place.Self.SetActive(rank > 0);
        Place.SpriteName = $"Rank_badge_{rank}";
    }
}

using net;

namespace Velmira;

/// <summary>A player's place in an event.</summary>
public sealed class RankingRow : Component
{
    const int Medals = 3;

    public Sprite Frame;
    public Label Place, Name, Points;

    /// <summary>The first card stands in the middle.</summary>
    public Sprite[] Cards = [];

    /// <summary>The first three have one, above their place.</summary>
    public Sprite Medal;

    public void Show(ScoreAtackEventRankingInfo line, string unit, Color ground)
    {
        Frame.Color = ground;
        Place.Text = line.rank + "位";
        Place.Self.Position = Place.Self.Position with { Y = line.rank <= Medals ? -35 : 0 };
        Medal.Self.SetActive(line.rank <= Medals);
        Medal.SpriteName = $"Rank_badge_{line.rank}";
        Name.Text = line.name;
        Points.Text = $"{line.highLikePoint:N0}{unit}";
        string[] cards = [line.highLikePointCard1Id, line.highLikePointCard2Id, line.highLikePointCard3Id];
        for (int i = 0; i < Cards.Length; i++)
            Common.SetIconAtlas(Cards[i], ItemKind.Card, cards[i]);
    }
}

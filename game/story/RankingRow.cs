using net;

namespace Velmira;

/// <summary>A player in the ranking of an event.</summary>
public sealed class RankingRow : Component
{
    const int MedalCount = 3;
    const float RankYBelowMedal = -35;

    public Sprite Frame;
    public Label Place, Name, Points;

    /// <summary>The first card is in the center.</summary>
    public Sprite[] Cards = [];

    /// <summary>Medal above the rank. Only shown for the top three players.</summary>
    public Sprite Medal;

    public void Show(ScoreAtackEventRankingInfo entry, string unit, Color frameColor)
    {
        bool hasMedal = entry.rank <= MedalCount;
        Frame.Color = frameColor;
        Place.Text = entry.rank + "位";
        Place.Self.Position = Place.Self.Position with { Y = hasMedal ? RankYBelowMedal : 0 };
        Medal.Self.SetActive(hasMedal);
        Medal.SpriteName = $"Rank_badge_{entry.rank}";

        Name.Text = entry.name;
        Points.Text = $"{entry.highLikePoint:N0}{unit}";

        string[] cards = [entry.highLikePointCard1Id, entry.highLikePointCard2Id, entry.highLikePointCard3Id];
        for (int i = 0; i < Cards.Length; i++)
            Common.SetIconAtlas(Cards[i], ItemKind.Card, cards[i]);
    }
}

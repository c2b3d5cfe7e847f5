using System.Net;
using System.Text.RegularExpressions;
using net;
using Velmira.Server;

namespace Velmira.Tests;

public sealed partial class GachaRateTests : ServerTests
{
    /// <summary>Number of cards to draw from each gacha.</summary>
    const int MinDraws = 100_000;

    readonly MasterData masterData;

    public GachaRateTests() => masterData = new MasterData(Path.Combine(BuiltContent.Folder, "Tables"), server.Clock.Now.Date);

    /// <summary>Draws thousands of cards from each gacha and counts them.</summary>
    [Fact]
    public void Draws_match_the_published_rates()
    {
        var random = new Random(20270105);
        Assert.All(masterData.List.masterGacha, gacha =>
        {
            Dictionary<string, double> published = ReadPublishedRates(gacha);
            Assert.Equal(1, published.Values.Sum(), tolerance: 0.001);

            Dictionary<string, int> drawCounts = DrawCards(gacha, random);
            double total = drawCounts.Values.Sum();
            Assert.Empty(drawCounts.Keys.Except(published.Keys));
            foreach (var (card, rate) in published)
            {
                // Allow five standard deviations. A correct gacha exceeds them about once in a million tests.
                const double RoundingError = 0.00001;
                double tolerance = 5 * Math.Sqrt(rate * (1 - rate) / total) + RoundingError;
                int drawCount = drawCounts.GetValueOrDefault(card);
                Assert.True(Math.Abs(drawCount / total - rate) < tolerance,
                    $"{gacha.id} has given {card} {drawCount} times in {total} draws, but the published rate is {rate:p3}.");
            }
        });
    }

    /// <summary>Full luck takes dozens of cards, so players must be able to draw every idol for coins.</summary>
    [Fact]
    public void Every_idol_can_reach_full_luck_with_coins()
    {
        // Cards in the same luck group increase each other's luck.
        IEnumerable<string> allIdols = masterData.List.masterCard.Where(static card => card.IsIdol).Select(masterData.GetLuckGroup);
        IEnumerable<string> idolsForCoins = GetObtainableCards(static gacha => gacha.cost_item_id == ItemIds.Coins).Select(masterData.GetLuckGroup);

        Assert.Empty(allIdols.Except(idolsForCoins));
    }

    /// <summary>Gachas and offers that are limited don't count.</summary>
    [Fact]
    public void Every_idol_card_can_be_obtained_again()
    {
        IEnumerable<string> idolCards = masterData.List.masterCard.Where(static card => card.IsIdol).Select(static card => card.id);
        var fromGachas = GetObtainableCards(static gacha => gacha.open_at == "" && gacha.limit_count == 0).Select(static card => card.id);
        var fromTower = masterData.List.masterTowerShopItem.Where(static offer => offer.limit_count == 0).Select(static offer => offer.item_id);
        var fromEvolution = masterData.List.masterEvolution.Select(static evolution => evolution.evolution_card_id);

        Assert.Empty(idolCards.Except(fromGachas).Except(fromTower).Except(fromEvolution));
    }

    /// <summary>Draws at least <see cref="MinDraws"/> cards and counts them by name.</summary>
    Dictionary<string, int> DrawCards(MasterGacha gacha, Random random)
    {
        var counts = new Dictionary<string, int>();
        int total = 0;
        while (total < MinDraws)
        {
            foreach (string id in Gacha.DrawCards(masterData, gacha, random))
            {
                string name = masterData.FindCard(id)!.name;
                counts[name] = counts.GetValueOrDefault(name) + 1;
                total++;
            }
        }

        return counts;
    }

    /// <summary>Returns the cards that can be drawn from the included gachas.</summary>
    IEnumerable<MasterCard> GetObtainableCards(Func<MasterGacha, bool> isIncluded) =>
        from gacha in masterData.List.masterGacha.Where(isIncluded)
        from pool in Gacha.GetPools(masterData, gacha, isGuaranteed: false)
        from card in masterData.GachaPools[(pool.lottery_id, pool.pool)]
        select masterData.FindCard(card.card_id)!;

    /// <summary>
    /// Returns the probability of each card name, as published on the gacha's page. If rare cards are guaranteed, the
    /// page has a separate list for them, and this method combines both.
    /// </summary>
    Dictionary<string, double> ReadPublishedRates(MasterGacha gacha)
    {
        string[] lists = client.Get($"/information/gacha_ratio?gachaId={gacha.id}").Split("<h2>")[1..];
        // The fraction of the drawn cards that each list is for.
        double guaranteedFraction = (double)gacha.fixed_count / gacha.draw_count;
        double[] fractions = gacha.fixed_count == 0 ? [1] : [1 - guaranteedFraction, guaranteedFraction];

        var rates = new Dictionary<string, double>();
        foreach (var (list, fraction) in lists.Zip(fractions))
        {
            foreach (Match line in RateLine().Matches(list))
            {
                string name = WebUtility.HtmlDecode(line.Groups[1].Value);
                double rate = double.Parse(line.Groups[2].Value) / 100;
                rates[name] = rates.GetValueOrDefault(name) + rate * fraction;
            }
        }

        return rates;
    }

    [GeneratedRegex("(?:<p>|<br>)([^<]+)　([0-9.]+)%")]
    private static partial Regex RateLine();
}

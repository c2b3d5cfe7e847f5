using System.Net;
using System.Text.RegularExpressions;
using net;
using Velmira.Server;

namespace Velmira.Tests;

public sealed partial class GachaRateTests : IDisposable
{
    const int MinDraws = 100_000;

    readonly TestServer server = new();
    readonly TestClient client;

    public GachaRateTests() => client = new TestClient(() => server.Address);

    public void Dispose()
    {
        client.Dispose();
        server.Dispose();
    }

    [Fact]
    public void Draws_match_the_published_rates()
    {
        var tables = new MasterData(Path.Combine(BuiltContent.Folder, "Tables"), server.Clock.Now.Date);
        var chance = new Random(20270105);
        Assert.All(tables.List.masterGacha, gacha =>
        {
            var drawn = new Dictionary<string, int>();
            int count = 0;
            while (count < MinDraws)
                foreach (string card in Gacha.Cards(tables, gacha, chance))
                {
                    string name = tables.Card(card)!.name;
                    drawn[name] = drawn.GetValueOrDefault(name) + 1;
                    count++;
                }

            var told = ReadPublishedRates(gacha);
            Assert.Equal(1, told.Values.Sum(), 3);
            Assert.Empty(drawn.Keys.Except(told.Keys));
            foreach (var (card, share) in told)
            {
                // Allow five standard deviations. A correct gacha exceeds them about once in a million tests.
                double slack = 5 * Math.Sqrt(share * (1 - share) / count) + 0.00001;
                Assert.True(Math.Abs((double)drawn.GetValueOrDefault(card) / count - share) < slack,
                    $"{gacha.id} {card}: {drawn.GetValueOrDefault(card)} of {count} for {share:p3}");
            }
        });
    }

    /// <summary>Full luck takes dozens of cards, so players must be able to draw every idol for coins.</summary>
    [Fact]
    public void Every_idol_can_reach_full_luck_with_coins()
    {
        var tables = new MasterData(Path.Combine(BuiltContent.Folder, "Tables"), server.Clock.Now.Date);
        var forCoins = GetDrawableCards(tables, static gacha => gacha.cost_item_id == ItemIds.Coins);
        Assert.Empty(tables.List.masterCard.Where(Player.IsIdol).Select(tables.GetLuckGroup).Except(forCoins.Select(tables.GetLuckGroup)));
    }

    [Fact]
    public void Every_idol_card_can_be_obtained_again()
    {
        var tables = new MasterData(Path.Combine(BuiltContent.Folder, "Tables"), server.Clock.Now.Date);
        var always = GetDrawableCards(tables, static gacha => gacha.open_at == "" && gacha.limit_count == 0).Select(static card => card.id)
            .Concat(tables.List.masterTowerShopItem.Where(static offer => offer.limit_count == 0).Select(static offer => offer.item_id))
            .Concat(tables.List.masterEvolution.Select(static evolution => evolution.evolution_card_id));
        Assert.Empty(tables.List.masterCard.Where(Player.IsIdol).Select(static card => card.id).Except(always));
    }

    static IEnumerable<MasterCard> GetDrawableCards(MasterData tables, Func<MasterGacha, bool> isIncluded) =>
        from gacha in tables.List.masterGacha.Where(isIncluded)
        from pool in Gacha.GetPools(tables, gacha, false)
        from card in tables.GachaPools[(pool.lottery_id, pool.pool)]
        select tables.Card(card.card_id)!;

    /// <summary>
    /// Returns the probability of each card name, as published on the gacha's page. If rare cards are guaranteed, the
    /// page has a separate list for them, and this method combines both.
    /// </summary>
    Dictionary<string, double> ReadPublishedRates(MasterGacha gacha)
    {
        string[] draws = client.Get($"/information/gacha_ratio?gachaId={gacha.id}").Split("<h2>")[1..];
        double promised = (double)gacha.fixed_count / gacha.draw_count;
        double[] weights = gacha.fixed_count == 0 ? [1] : [1 - promised, promised];
        return draws.Zip(weights).SelectMany(draw => RateLine().Matches(draw.First).Select(line => (
                Name: WebUtility.HtmlDecode(line.Groups[1].Value),
                Share: double.Parse(line.Groups[2].Value) / 100 * draw.Second)))
            .GroupBy(card => card.Name).ToDictionary(card => card.Key, card => card.Sum(part => part.Share));
    }

    [GeneratedRegex("(?:<p>|<br>)([^<]+)　([0-9.]+)%")]
    private static partial Regex RateLine();
}

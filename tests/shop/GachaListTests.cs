using net;
using Velmira.Tests.Protocol;

namespace Velmira.Tests.Shop;

public sealed class GachaListTests : IDisposable
{
    const string Ticket = "evt_ticket";

    readonly TestDevice device = new();

    public void Dispose() => device.Dispose();

    [Fact]
    public void Gachas_are_listed_by_currency()
    {
        Load(
            CreateGacha("paid stones only", ItemIds.PaidStonesInGacha, order: 2),
            CreateGacha("stones", ItemIds.Stones, order: 1),
            CreateGacha("coins", ItemIds.Coins),
            CreateGacha("ticket", Ticket, type: ItemKind.EventItem));

        var menu = CreateMenu();

        Assert.Equal(["paid stones only", "stones"], GetGroups(menu.PayList));
        Assert.Equal(["coins"], GetGroups(menu.FreeList));
        Assert.Equal(["ticket"], GetGroups(menu.EventList));
    }

    [Fact]
    public void Wrong_item_type_hides_gachas_for_tickets_but_not_for_stones()
    {
        Load(
            CreateGacha("stones", ItemIds.Stones, type: ItemKind.EventItem),
            CreateGacha("ticket", Ticket, type: ItemKind.Item));

        var menu = CreateMenu();

        Assert.Equal(["stones"], GetGroups(menu.PayList));
        Assert.Empty(menu.FreeList);
        Assert.Empty(menu.EventList);
    }

    [Fact]
    public void Group_with_the_highest_display_order_is_listed_first()
    {
        Load(CreateGacha("low", ItemIds.Stones, order: 1), CreateGacha("high", ItemIds.Stones, order: 2));

        Assert.Equal(["high", "low"], GetGroups(CreateMenu().PayList));
    }

    [Fact]
    public void Gachas_in_a_group_are_sorted_by_the_number_of_cards()
    {
        Load(
            CreateGacha("eleven cards", ItemIds.Stones, group: "group", count: 11),
            CreateGacha("one card", ItemIds.Stones, group: "group", count: 1));

        Assert.Equal(["one card, eleven cards"], GetGroups(CreateMenu().PayList));
    }

    [Fact]
    public void Gachas_with_different_currencies_are_never_grouped()
    {
        Load(
            CreateGacha("stones", ItemIds.Stones, group: "group"),
            CreateGacha("coins", ItemIds.Coins, group: "group"));

        var menu = CreateMenu();

        Assert.Equal(["stones"], GetGroups(menu.PayList));
        Assert.Equal(["coins"], GetGroups(menu.FreeList));
    }

    [Theory]
    [InlineData("2026-04-01 10:00:00", "2026-04-01 09:59:59", false)]
    [InlineData("2026-04-01 10:00:00", "2026-04-01 10:00:00", true)]
    [InlineData("2026-04-01 10:00:00", "2026-04-01 11:00:00", false)]
    // Without an opening time, the gacha is always open.
    [InlineData("", "2026-04-01 11:00:00", true)]
    public void Gachas_open_and_close_exactly_on_time(string openAt, string japanTime, bool isOpen)
    {
        var gacha = CreateGacha("limited", ItemIds.Stones);
        gacha.open_at = openAt;
        gacha.close_at = "2026-04-01 11:00:00";
        Load(gacha);

        device.Host.UtcNow = DateTime.Parse(japanTime).AddHours(-9);

        Assert.Equal(isOpen, GachaMenuData.IsValidGacha("limited"));
    }

    [Fact]
    public void Unavailable_gachas_are_not_valid()
    {
        var disabledGacha = CreateGacha("disabled", ItemIds.Stones);
        disabledGacha.data_type = 0;
        Load(disabledGacha, CreateGacha("open", ItemIds.Stones), CreateGacha("used up", ItemIds.Stones));
        UserPrefs.Instance.User.GachaId.Remove("used up");

        Assert.True(GachaMenuData.IsValidGacha("open"));
        Assert.False(GachaMenuData.IsValidGacha("disabled"));
        Assert.False(GachaMenuData.IsValidGacha("used up"));
        Assert.False(GachaMenuData.IsValidGacha("unknown"));

        Logined.Instance.IsLogined = false;
        Assert.False(GachaMenuData.IsValidGacha("open"), "The player isn't logged in.");
    }

    /// <summary>Loads the gachas and makes all of them available to the player.</summary>
    static void Load(params MasterGacha[] rows)
    {
        MasterTables.Load(new ResponseMasterGetList { masterGacha = [.. rows] });
        UserPrefs.Instance.WebSetGachaIds([.. rows.Select(row => row.id)]);
        Logined.Instance.IsLogined = true;
    }

    static GachaMenuData CreateMenu()
    {
        var menu = new GachaMenuData();
        menu.Init();
        return menu;
    }

    /// <summary>Creates a gacha, by default in a group of its own.</summary>
    static MasterGacha CreateGacha(string id, string cost, string? group = null, int order = 1, int count = 1, int type = ItemKind.Item) => new()
    {
        id = id, group_id = group ?? id, cost_item_id = cost, cost_item_type = type, display_order = order, draw_count = count, data_type = DataType.InUse,
    };

    /// <summary>Returns the gacha IDs of each group, separated by commas.</summary>
    static IEnumerable<string> GetGroups(List<List<MasterGacha>> groups) => groups.Select(group => string.Join(", ", group.Select(row => row.id)));
}

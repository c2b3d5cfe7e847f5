using net;
using Velmira.Tests.Protocol;

namespace Velmira.Tests.Shop;

public sealed class GachaListTests : IDisposable
{
    readonly TestDevice device = new();

    public void Dispose() => device.Dispose();

    [Fact]
    public void Gachas_are_grouped_by_currency_and_sorted()
    {
        Load(
            CreateGacha("a_11", "a", "itm_jewel", order: 5, count: 11),
            CreateGacha("a_01", "a", "itm_jewel", order: 5),
            CreateGacha("b_01", "b", "pay_jewel_only", order: 9),
            CreateGacha("c_01", "c", "itm_agepo"),
            CreateGacha("a_coin", "a", "itm_agepo"),
            CreateGacha("d_01", "d", "evt_ticket", type: ItemKind.EventItem),
            CreateGacha("e_01", "e", "evt_ticket"),
            CreateGacha("j_01", "j", "itm_jewel", type: ItemKind.EventItem));
        var data = new GachaMenuData();
        data.Init();
        Assert.Equal(["b_01", "a_01 a_11", "j_01"], JoinIds(data.PayList));
        Assert.Equal(["c_01", "a_coin"], JoinIds(data.FreeList));
        Assert.Equal(["d_01"], JoinIds(data.EventList));
    }

    [Theory]
    [InlineData("2026-04-01 09:59:59", false)]
    [InlineData("2026-04-01 10:00:00", true)]
    [InlineData("2026-04-01 11:00:00", false)]
    public void Gachas_open_and_close_exactly_on_time(string japanTime, bool isOpen)
    {
        var limitedGacha = CreateGacha("a", "a", "itm_jewel");
        limitedGacha.open_at = "2026-04-01 10:00:00";
        limitedGacha.close_at = "2026-04-01 11:00:00";
        var gachaWithoutOpening = CreateGacha("b", "b", "itm_jewel");
        gachaWithoutOpening.close_at = limitedGacha.close_at;
        Load(limitedGacha, gachaWithoutOpening);
        device.Host.UtcNow = DateTime.Parse(japanTime).AddHours(-9);
        Assert.Equal(isOpen, GachaMenuData.IsValidGacha("a"));
        Assert.True(GachaMenuData.IsValidGacha("b"));
    }

    [Fact]
    public void Unavailable_gachas_are_not_valid()
    {
        var unusedGacha = CreateGacha("unused", "a", "itm_jewel");
        unusedGacha.data_type = 0;
        Load(unusedGacha, CreateGacha("open", "a", "itm_jewel"), CreateGacha("used_up", "a", "itm_jewel"));
        UserPrefs.Instance.User.GachaId.Remove("used_up");
        Assert.True(GachaMenuData.IsValidGacha("open"));
        Assert.False(GachaMenuData.IsValidGacha("unused"));
        Assert.False(GachaMenuData.IsValidGacha("used_up"));
        Assert.False(GachaMenuData.IsValidGacha("unknown"));
        Logined.Instance.IsLogined = false;
        Assert.False(GachaMenuData.IsValidGacha("open"));
    }

    static void Load(params MasterGacha[] rows)
    {
        MasterTables.Load(new ResponseMasterGetList { masterGacha = [.. rows] });
        UserPrefs.Instance.WebSetGachaIds([.. rows.Select(row => row.id)]);
        Logined.Instance.IsLogined = true;
    }

    static MasterGacha CreateGacha(string id, string group, string cost, int order = 1, int count = 1, int type = ItemKind.Item) => new()
    {
        id = id, group_id = group, cost_item_id = cost, cost_item_type = type, display_order = order, draw_count = count, data_type = DataType.InUse,
    };

    static IEnumerable<string> JoinIds(List<List<MasterGacha>> groups) => groups.Select(group => string.Join(' ', group.Select(row => row.id)));
}

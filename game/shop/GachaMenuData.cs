using kxpackage;
using net;

namespace Velmira;

/// <summary>The gachas that are open to the player, and the player's balances.</summary>
public class GachaMenuData : Component
{
    public class UserT
    {
        public int FreeJewel = 14;
        public int PayJewel = 16;
        public int AgeageCoin = 4096;
        public int IdolCnt = 35;
        public int SynthesisCnt = 35;
        public int CardBoxSize = 50;
    }

    public List<MasterGacha> MasterList = [];

    // Each inner list is a group of gachas that only differ in the number of cards per draw.
    public List<List<MasterGacha>> PayList = [];
    public List<List<MasterGacha>> FreeList = [];
    public List<List<MasterGacha>> EventList = [];

    public UserT User = new();

    readonly ScreenTextureCache banners = new();

    /// <summary>Returns whether a gacha is currently open to the player.</summary>
    public static bool IsValidGacha(string gacha_id) =>
        GetGachaTable().Find(row => row.id == gacha_id) is { } gacha && IsOpen(gacha);

    public static bool IsOnceOnly(MasterGacha gacha) => gacha.limit_count == 1;

    public void Init()
    {
        MasterList = GetGachaTable().FindAll(IsOpen);
        ReformatList();
    }

    public void ReformatList()
    {
        PayList.Clear();
        FreeList.Clear();
        EventList.Clear();

        foreach (var gacha in MasterList)
        {
            if (GetList(gacha) is not { } groups)
                continue;

            var group = groups.Find(group => group[0].group_id == gacha.group_id);
            if (group == null)
                groups.Add([gacha]);
            else
                group.Add(gacha);
        }

        SortAndLog("pay", PayList);
        SortAndLog("free", FreeList);
        SortAndLog("event", EventList);
    }

    public void InitUserData()
    {
        if (!Logined.Instance.IsLogined)
            return;

        var playerData = UserPrefs.Instance.User;
        User = new UserT
        {
            FreeJewel = playerData.Resource.freeJewel,
            PayJewel = playerData.Resource.payJewel,
            AgeageCoin = playerData.Resource.ageageCoin,
            IdolCnt = CharacterData.Instance.GetIdolCount(),
            SynthesisCnt = CharacterData.Instance.GetSynthesisCount(),
            CardBoxSize = playerData.CardBoxMax,
        };

        Log.Line($"IdolCnt={User.IdolCnt} SynthesisCnt={User.SynthesisCnt} / CardBoxSize={User.CardBoxSize}");
    }

    /// <summary>Returns whether a gacha is still open. It may have closed while the player was in the menu.</summary>
    public bool IsInTimeLimit(string gacha_id) => MasterList.Find(row => row.id == gacha_id) is { } gacha && IsInPeriod(gacha);

    public Texture? TextureLoad(string banner_id) => banners.Load(banner_id);

    protected override void OnEnd() => banners.Clear();

    /// <summary>Returns an empty list if the player isn't logged in or the master data hasn't been loaded.</summary>
    static List<MasterGacha> GetGachaTable() =>
        Logined.Instance.IsLogined ? WebMasterData.Instance.Master?.masterGacha ?? [] : [];

    static bool IsOpen(MasterGacha gacha) =>
        gacha.IsInUse && UserPrefs.Instance.User.GachaId.Contains(gacha.id) && IsInPeriod(gacha);

    static bool IsInPeriod(MasterGacha gacha) => DateTimeHelper.IsOpenNow(gacha.open_at, gacha.close_at);

    /// <summary>Sorts the groups by display order, highest first, and each group by the number of cards.</summary>
    static void SortAndLog(string name, List<List<MasterGacha>> groups)
    {
        groups.Sort(static (a, b) => b[0].display_order.CompareTo(a[0].display_order));
        foreach (var group in groups)
            group.Sort(static (a, b) => a.draw_count.CompareTo(b.draw_count));

        Log.Line(name);
        foreach (var gacha in groups.SelectMany(static group => group))
            Log.Line($"id={gacha.id} {gacha.cost_item_id} group={gacha.group_id} display={gacha.display_order} cnt={gacha.draw_count}");
    }

    /// <summary>Returns the list for a gacha's currency, or null if the menu doesn't show the gacha.</summary>
    List<List<MasterGacha>>? GetList(MasterGacha gacha) => gacha.cost_item_id switch
    {
        ItemIds.Stones or ItemIds.PaidStonesInGacha => PayList,
        ItemIds.Coins => FreeList,
        _ => gacha.cost_item_type == ItemKind.EventItem ? EventList : null,
    };
}

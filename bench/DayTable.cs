using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>Prints what a player has received on each day, and the total so far, including what was spent.</summary>
sealed class DayTable
{
    /// <summary>The columns, with the maximum number of digits in a total.</summary>
    static readonly (string Name, int Digits, Func<Player, int> GetAmount)[] Columns =
    [
        ("stages", 2, static player => Stages.GetClearedMainStages(player).Count()),
        ("rank", 2, static player => player.Resource.rank),
        ("stones", 3, static player => player.GetItemCount(ItemIds.Stones)),
        ("coins", 6, static player => player.GetItemCount(ItemIds.Coins)),
        ("tickets", 3, static player => player.GetItemCount("evt_ticket")),
        ("idols", 2, static player => CountCards(player, areIdols: true)),
        ("materials", 4, static player => CountCards(player, areIdols: false)),
        ("panels", 3, CountPanels),
        ("goals", 2, CountEventGoals),
        ("missions", 3, CountMissions),
    ];

    readonly string playerName;
    readonly int[] totals = new int[Columns.Length];
    int[] amountsAtStart = [];

    public DayTable(string playerName)
    {
        this.playerName = playerName;
        IEnumerable<string> names = Columns.Select(static column => column.Name.PadLeft(GetWidth(column.Digits)));
        Console.WriteLine($"\nplayer    day{string.Concat(names)}");
    }

    /// <summary>Call this before the player receives anything on a day.</summary>
    public void Start(Player player) => amountsAtStart = GetAmounts(player);

    public void Print(int day, Player player)
    {
        int[] received = [.. GetAmounts(player).Zip(amountsAtStart, static (amount, start) => amount - start)];
        for (int i = 0; i < totals.Length; i++)
            totals[i] += received[i];

        IEnumerable<string> cells = Columns.Select((column, i) => FormatCell(column.Digits, received[i], totals[i]));
        Console.WriteLine($"{playerName,-8}  {day,3}{string.Concat(cells)}");
    }

    static int[] GetAmounts(Player player) => [.. Columns.Select(column => column.GetAmount(player))];

    static string FormatCell(int digits, int received, int total)
    {
        string change = received == 0 ? "" : $"+{received}";
        return $"{change} {total.ToString().PadLeft(digits)}".PadLeft(GetWidth(digits));
    }

    /// <summary>Returns the width of a column: the received amount with its sign, the total, and spaces.</summary>
    static int GetWidth(int digits) => (2 * digits) + 3;

    /// <summary>Counts the player's cards, including presents for which the card box has no room.</summary>
    static int CountCards(Player player, bool areIdols)
    {
        var cardPresents = player.State.Presents.Where(present => present.itemType == ItemKind.Card && IsCounted(present.itemId));
        return player.State.Cards.Count(card => IsCounted(card.cardId)) + cardPresents.Sum(static present => present.count);

        bool IsCounted(string id) => player.Master.FindCard(id)!.IsIdol == areIdols;
    }

    /// <summary>Counts the panels of pictures and music records.</summary>
    static int CountPanels(Player player) =>
        player.State.Galleries.Concat<IPanels>(player.State.SoundCollections).Sum(static panels => panels.Held.Count);

    /// <summary>Counts the rewards for points in events.</summary>
    static int CountEventGoals(Player player) =>
        player.State.Season.Events.Sum(result => player.Master.List.PointRewards(result.Key).Count(reward => reward.Point <= result.Value.Score));

    /// <summary>Counts the claimed missions, except daily ones.</summary>
    static int CountMissions(Player player) =>
        player.State.ClaimedMissions.Count(id => player.Master.FindMission(id)!.mission_type != MissionType.Daily);
}

using net;
using static net.BingoRules;

namespace Velmira.Server;

/// <summary>
/// The bingo card. Clearing a stage opens the cells of the idols in the team. The day after a card is completed, the
/// player gets a new one.
/// </summary>
static class Bingo
{
    const int CenterCell = Side * Side / 2;

    /// <summary>
    /// Returns the player's card. Deals a new one if there is none, or if the last one was completed on an earlier day.
    /// </summary>
    public static BingoCard GetOrDealCard(Player player)
    {
        BingoCard card = player.State.Bingo;
        bool isOver = card.State == Celebrated && JapanTime.IsNewDay(card.CompletedDay, player.World.Today);
        if (card.Cells.Count == 0 || isOver)
            player.State.Bingo = DealCard(player, Fresh);
        return player.State.Bingo;
    }

    /// <summary>Opens the cells of all idols in a team that has just cleared a stage.</summary>
    public static void OpenCells(Player player, List<CardInfo> team)
    {
        BingoCard card = GetOrDealCard(player);
        if (card.State >= JustCompleted)
            return;

        string[] idols = [.. team.Select(member => player.Master.FindCard(member.cardId)?.character_id ?? "")];
        for (int i = 0; i < card.Cells.Count; i++)
            if (card.Cells[i] == Closed && idols.Contains(card.Characters[i]))
                card.Cells[i] = New;

        bool hasOpenLine = Lines.Any(line => line.All(cell => card.Cells[cell] != Closed));
        if (hasOpenLine)
        {
            card.State = JustCompleted;
            card.CompletedDay = player.World.Today;
        }
    }

    /// <summary>
    /// Returns the card and marks its new cells as seen. If it has just been completed, the player also gets the
    /// reward.
    /// </summary>
    public static ResponseUserBingoStatus GetStatusAndMarkSeen(Player player, RequestUserBingoStatus request)
    {
        BingoCard card = GetOrDealCard(player);
        // The game animates the new cells, so list them before they are marked as seen.
        List<BingoState> cells = GetCellStates(card);
        MarkCellsAsSeen(card);

        if (card.State == JustCompleted)
        {
            card.State = Celebrated;
            GiveReward(player, card);
        }

        return new ResponseUserBingoStatus { bingoStates = cells, bingoId = card.Id, bingoState = card.State };
    }

    static void MarkCellsAsSeen(BingoCard card)
    {
        for (int i = 0; i < card.Cells.Count; i++)
            if (card.Cells[i] == New)
                card.Cells[i] = Seen;
    }

    static void GiveReward(Player player, BingoCard card)
    {
        if (player.Master.List.masterBingo.Find(row => row.id == card.Id) is { } row)
            player.AddPresent(new(row.item_type, row.item_id, row.item_count), row.name, "ビンゴのごほうびです！");
    }

    /// <summary>Exchanges the card for a new one, which can't be exchanged again.</summary>
    public static ResponseUserBingoReset ExchangeCard(Player player, RequestUserBingoReset request)
    {
        if (GetOrDealCard(player).State == Fresh)
            player.State.Bingo = DealCard(player, Dealt);
        BingoCard card = player.State.Bingo;
        return new ResponseUserBingoReset { bingoStates = GetCellStates(card), bingoId = card.Id, bingoState = card.State };
    }

    /// <summary>
    /// Returns the card type for a player's rank. Prefers types that are available only for a limited time.
    /// </summary>
    internal static MasterBingo ChooseCard(List<MasterBingo> cards, int rank, long now)
    {
        List<MasterBingo> available = cards.FindAll(IsAvailable);
        if (available.Count == 0)
            return cards[0];

        MasterBingo? limited = available.Find(static card => !Period.IsUnlimited(card.open_at, card.close_at));
        return limited ?? available[0];

        bool IsAvailable(MasterBingo card)
        {
            bool isForRank = card.min_rank <= rank && rank <= card.max_rank;
            return card.IsInUse && isForRank && JapanTime.IsInPeriod(now, card.open_at, card.close_at);
        }
    }

    static BingoCard DealCard(Player player, int state)
    {
        MasterBingo row = ChooseCard(player.Master.List.masterBingo, player.Resource.rank, player.World.Now);
        string[] idols = [.. player.Master.List.masterCard.Where(card => card.IsInUse && card.IsIdol)
            .Select(card => card.character_id).Distinct()];

        // If there are fewer idols than cells, some idols appear several times.
        List<string> characters = [];
        while (characters.Count < Side * Side)
        {
            player.World.Random.Shuffle(idols);
            characters.AddRange(idols.Take((Side * Side) - characters.Count));
        }

        var card = new BingoCard { Id = row.id, Characters = characters, Cells = [.. new int[Side * Side]], State = state };
        card.Cells[CenterCell] = Seen;
        return card;
    }

    static List<BingoState> GetCellStates(BingoCard card) =>
        [.. card.Cells.Select((state, i) => new BingoState { index = i, characterId = card.Characters[i], state = state })];
}

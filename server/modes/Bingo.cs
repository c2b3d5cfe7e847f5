using net;
using static net.BingoRules;

namespace Velmira.Server;

/// <summary>The bingo card: whoever clears a stage with an idol opens her cell. A day after a finished card comes the next.</summary>
static class Bingo
{
    const int CenterCell = Side * Side / 2;

    /// <summary>The player's card as it stands; a new one for who has none, or finished one on an earlier day.</summary>
    public static BingoCard GetCard(Player player)
    {
        BingoCard card = player.State.Bingo;
        if (card.Cells.Count == 0 || (card.State == Celebrated && JapanTime.IsNewDay(card.CompletedDay, player.World.Today)))
            player.State.Bingo = card = DealCard(player, Fresh);
        return card;
    }

    /// <summary>Opens the cells of a team that cleared a stage.</summary>
    public static void Open(Player player, List<CardInfo> team)
    {
        BingoCard card = GetCard(player);
        if (card.State >= JustCompleted)
            return;
        string[] idols = [.. team.Select(member => player.Master.Card(member.cardId)?.character_id ?? "")];
        for (int i = 0; i < card.Cells.Count; i++)
            if (card.Cells[i] == Closed && idols.Contains(card.Characters[i]))
                card.Cells[i] = New;
        if (Lines.Any(line => line.All(cell => card.Cells[cell] != Closed)))
            (card.State, card.CompletedDay) = (JustCompleted, player.World.Today);
    }

    /// <summary>How the card stands. Who sees a finished one gets its reward.</summary>
    public static ResponseUserBingoStatus Status(Player player, RequestUserBingoStatus request)
    {
        BingoCard card = GetCard(player);
        var response = new ResponseUserBingoStatus { bingoStates = GetCellStates(card), bingoId = card.Id };
        for (int i = 0; i < card.Cells.Count; i++)
            card.Cells[i] = card.Cells[i] == New ? Seen : card.Cells[i];
        if (card.State == JustCompleted)
        {
            card.State = Celebrated;
            if (player.Master.List.masterBingo.Find(row => row.id == card.Id) is { } row)
                player.AddPresent(row.item_type, row.item_id, row.item_count, row.name, "ビンゴのごほうびです！");
        }
        response.bingoState = card.State;
        return response;
    }

    /// <summary>A card can be given back once.</summary>
    public static ResponseUserBingoReset Reset(Player player, RequestUserBingoReset request)
    {
        if (GetCard(player).State == Fresh)
            player.State.Bingo = DealCard(player, Dealt);
        BingoCard card = player.State.Bingo;
        return new ResponseUserBingoReset { bingoStates = GetCellStates(card), bingoId = card.Id, bingoState = card.State };
    }

    /// <summary>The card for a player of that rank. One of these days comes before those that are always dealt.</summary>
    internal static MasterBingo ChooseCard(List<MasterBingo> cards, int rank, long now) => cards
        .Where(card => card.data_type == 1 && card.min_rank <= rank && rank <= card.max_rank && JapanTime.IsInWindow(now, card.open_at, card.close_at))
        .OrderBy(static card => card.open_at == "" && card.close_at == "").FirstOrDefault() ?? cards[0];

    static BingoCard DealCard(Player player, int state)
    {
        MasterBingo row = ChooseCard(player.Master.List.masterBingo, player.Resource.rank, player.World.Now);
        string[] idols = [.. player.Master.List.masterCard.Where(card => card.data_type == 1 && Player.IsIdol(card))
            .Select(card => card.character_id).Distinct()];
        List<string> cells = [];
        while (cells.Count < Side * Side)
        {
            player.World.Chance.Shuffle(idols);
            cells.AddRange(idols.Take((Side * Side) - cells.Count));
        }
        var card = new BingoCard { Id = row.id, Characters = cells, Cells = [.. new int[Side * Side]], State = state };
        card.Cells[CenterCell] = Seen;
        return card;
    }

    static List<BingoState> GetCellStates(BingoCard card) =>
        [.. card.Cells.Select((state, i) => new BingoState { index = i, characterId = card.Characters[i], state = state })];
}

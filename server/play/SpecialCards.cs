using net;

namespace Velmira.Server;

/// <summary>Cards that are stronger on some stages.</summary>
static class SpecialCards
{
    /// <summary>What such cards make of 100 on a stage: all that their rows have beyond it adds up, as far as the rules allow.</summary>
    public static int GetPercent(Player player, MasterStage stage, IEnumerable<CardInfo> cards, Func<MasterCardSpattack, int> column)
    {
        List<MasterCardSpattack> rows = player.Master.List.masterCardSpattack;
        int excess = cards.Select(card => rows.Find(row => row.card_id == card.cardId && row.stage_id == stage.id))
            .OfType<MasterCardSpattack>().Sum(row => column(row) - 100);
        return 100 + Math.Max(0, Math.Min(excess, player.Master.Config("effect_ratio_cap", 100) - 100));
    }
}

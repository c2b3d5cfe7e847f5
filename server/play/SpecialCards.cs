using net;

namespace Velmira.Server;

/// <summary>Cards with a bonus in certain stages.</summary>
static class SpecialCards
{
    /// <summary>Returns the total bonus that the cards give in a stage, in percent. 100 means no bonus.</summary>
    /// <param name="getPercent">Selects which of a card's bonuses to add up.</param>
    public static int GetBonusPercent(Player player, MasterStage stage, IEnumerable<CardInfo> cards, Func<MasterCardSpattack, int> getPercent)
    {
        List<MasterCardSpattack> rows = player.Master.List.masterCardSpattack;
        int bonus = cards.Select(card => rows.Find(row => row.card_id == card.cardId && row.stage_id == stage.id))
            .OfType<MasterCardSpattack>().Sum(row => getPercent(row) - 100);
        return 100 + CardMath.LimitSpecialBonus(bonus, player.Master.GetSetting(GameSetting.SpecialBonusCap));
    }
}

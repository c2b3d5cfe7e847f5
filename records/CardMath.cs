using net;

namespace Velmira;

/// <summary>
/// Calculations for cards, shared by game and server so that both get the same results. Uses single precision and
/// rounds down after each step.
/// </summary>
public static class CardMath
{
    /// <summary>Returned instead of the required experience if the card can't reach the level.</summary>
    public const int UnreachableExp = 0;

    /// <summary>Returns the character number from a card id such as "crd_01_0001", or 0 if there is none.</summary>
    public static int GetCharaId(string? cardId) => NumberAt(cardId, 2);

    /// <summary>Returns the character number from a character id such as "chr_0001", or 0 if there is none.</summary>
    public static int GetCharaNumber(string? charaId) => NumberAt(charaId, 1);

    /// <summary>
    /// Returns a card's ♥ or piece bonus at a level. It grows linearly from <paramref name="min"/> at level 1 to
    /// <paramref name="max"/> at <paramref name="levelMax"/>.
    /// </summary>
    public static int GetPower(int level, int levelMax, int min, int max)
    {
        if (level >= levelMax)
            return max;
        float step = (float)(max - min) / (levelMax - 1);
        return (int)(min + (level - 1) * step);
    }

    /// <summary>
    /// Returns the experience needed to reach a level from the previous one, for rarities without a level table.
    /// </summary>
    public static int GetNeedExp(int level, int baseExp) => baseExp + baseExp * (level - 2) / 2;

    /// <summary>Returns how many levels a card gains, ignoring its level cap.</summary>
    /// <param name="needExp">Returns the experience needed for a level, or <see cref="UnreachableExp"/>.</param>
    /// <param name="restExp">Receives the experience that is left after the last gained level.</param>
    public static int GetLevelUp(int level, int exp, int addExp, Func<int, int> needExp, out int restExp)
    {
        int gained = 0;
        restExp = exp + addExp;
        while (restExp > 0)
        {
            int need = needExp(level + gained + 1);
            if (need <= 0 || need > restExp)
                break;

            restExp -= need;
            gained++;
        }

        return gained;
    }

    /// <summary>Returns the experience that a single material card gives in a lesson.</summary>
    /// <param name="expPerLevel">
    /// For lesson notes, the <c>sp_exp</c> of the material's rarity. For other cards, its <c>base_exp</c>.
    /// </param>
    public static int GetLessonExp(int materialLevel, int expPerLevel, bool sameCharacter, bool sameCharm, float bonusSame, float bonusCharm)
    {
        int exp = materialLevel * expPerLevel;
        if (sameCharacter)
            exp = (int)(exp * bonusSame);
        if (sameCharm)
            exp = (int)(exp * bonusCharm);
        return exp;
    }

    /// <summary>Returns the experience from a lesson, including the bonus for its grade.</summary>
    /// <param name="success">A <see cref="LessonGrade"/>.</param>
    public static int GetLessonExpSuccess(int exp, int success)
    {
        float rate = success switch
        {
            <= LessonGrade.Normal => 1.0f,
            LessonGrade.VeryGood => 1.5f,
            _ => 2.0f,
        };
        return (int)(exp * rate);
    }

    /// <summary>Returns the price of a lesson per material card, in coins.</summary>
    public static int GetLessonPrice(int level, int priceRate) => level * priceRate;

    /// <summary>
    /// Returns whether a material card increases the trained card's luck. Both must have the same character or luck
    /// group.
    /// </summary>
    public static bool AddsLuck(int charaId, string? luckGroup, int materialCharaId, string? materialLuckGroup)
    {
        bool isSameGroup = !string.IsNullOrEmpty(luckGroup) && luckGroup == materialLuckGroup;
        return charaId == materialCharaId || isSameGroup;
    }

    /// <summary>Returns how much luck a card gains from its materials without exceeding its maximum.</summary>
    public static int GetLuckGain(int luck, int luckMax, int materialLuck) => Math.Max(Math.Min(materialLuck, luckMax - luck), 0);

    /// <summary>Returns the price of an evolution per material card, in coins.</summary>
    public static int GetEvolutionPrice(int evolutionCostRate) => evolutionCostRate * 1000;

    /// <summary>Limits the total bonus that special cards give in a stage, in percent. 0 means no bonus.</summary>
    /// <param name="ratioCap">The setting <see cref="GameSetting.SpecialBonusCap"/>, where 100 means no bonus.</param>
    public static int LimitSpecialBonus(int bonus, int ratioCap) => Math.Max(Math.Min(bonus, ratioCap - 100), 0);

    /// <summary>
    /// Returns a number for comparing rarities. SPPR ranks below MR although its rarity number is higher, so this swaps
    /// the two.
    /// </summary>
    public static int GetReOrderRarity(int rarity) => rarity switch
    {
        >= 16 and <= 18 => rarity + 3,
        >= 19 and <= 21 => rarity - 3,
        _ => rarity,
    };

    static int NumberAt(string? id, int part)
    {
        string[] parts = (id ?? "").Split('_');
        return parts.Length > part && int.TryParse(parts[part], out int number) ? number : 0;
    }
}

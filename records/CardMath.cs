namespace Velmira;

/// <summary>
/// The card arithmetic that game and server share, so that what a screen promises is what the server grants.
/// Fractions are cut, in single precision, after each step.
/// </summary>
public static class CardMath
{
    /// <summary>The character number in a card id such as "crd_01_0001"; 0 when it has none.</summary>
    public static int GetCharaId(string? cardId) => NumberAt(cardId, 2);

    /// <summary>The character number in a character id such as "chr_0001"; 0 when it has none.</summary>
    public static int GetCharaNumber(string? charaId) => NumberAt(charaId, 1);

    /// <summary>Like points, or a friend-piece bonus, at a level between 1 and the level cap.</summary>
    public static int GetPower(int level, int levelMax, int min, int max)
    {
        if (level >= levelMax)
            return max;
        float step = (float)(max - min) / (levelMax - 1);
        return (int)(min + (level - 1) * step);
    }

    /// <summary>Experience from <paramref name="level"/> − 1 to <paramref name="level"/> where no level table tells it.</summary>
    public static int GetNeedExp(int level, int baseExp) => baseExp + baseExp * (level - 2) / 2;

    /// <summary>
    /// Levels gained by adding experience, without regard to the card's cap. <paramref name="needExp"/> gives the
    /// experience that a level costs; a level that costs nothing is never reached.
    /// </summary>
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

    /// <summary>Experience that one material card gives in a lesson.</summary>
    /// <param name="expPerLevel">`sp_exp` of the material's rarity for a lesson note, else `base_exp`.</param>
    public static int GetLessonExp(int materialLevel, int expPerLevel, bool sameCharacter, bool sameCharm, float bonusSame, float bonusCharm)
    {
        int exp = materialLevel * expPerLevel;
        if (sameCharacter)
            exp = (int)(exp * bonusSame);
        if (sameCharm)
            exp = (int)(exp * bonusCharm);
        return exp;
    }

    /// <summary>Lesson experience after the success grade, 1 to 3.</summary>
    public static int GetLessonExpSuccess(int exp, int success)
    {
        float rate = success <= 1 ? 1.0f : success == 2 ? 1.5f : 2.0f;
        return (int)(exp * rate);
    }

    /// <summary>Coins that each material of a lesson costs.</summary>
    public static int GetLessonPrice(int level, int priceRate) => level * priceRate;

    /// <summary>Whether a material raises the luck of a card: the same character, or the same luck group.</summary>
    public static bool AddsLuck(int charaId, string? luckGroup, int materialCharaId, string? materialLuckGroup) =>
        charaId == materialCharaId || !string.IsNullOrEmpty(luckGroup) && luckGroup == materialLuckGroup;

    /// <summary>Luck that a card gains: no more than is left below its cap, and never a loss.</summary>
    public static int GetAddLuck(int luck, int luckMax, int materialLuck) => Math.Max(Math.Min(materialLuck, luckMax - luck), 0);

    /// <summary>Coins that one material card of an evolution costs.</summary>
    public static int GetEvolutionPrice(int evolutionCostRate) => evolutionCostRate * 1000;

    /// <summary>The rarity step in the order in which limits compare it: SPPR ranks below MR.</summary>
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

namespace net;

/// <summary>A number from <see cref="MasterGameConfig"/> that both the game and the server use.</summary>
/// <param name="Default">The value if the setting is missing or not a number.</param>
public readonly record struct GameSetting(string Name, int Default)
{
    /// <summary>Price of one expansion of the card box, in stones.</summary>
    public static readonly GameSetting BoxPrice = new("box_price", 10);

    /// <summary>Number of slots per expansion of the card box.</summary>
    public static readonly GameSetting BoxExpansion = new("box_expand_count", 5);

    /// <summary>Maximum size of the card box, not counting the slots from the player's rank.</summary>
    public static readonly GameSetting MaxBoxSize = new("box_size_max", 200);

    /// <summary>Price of a stamina refill, in stones.</summary>
    public static readonly GameSetting StaminaPrice = new("stamina_recovery", 1);

    /// <summary>Time in which one point of stamina regenerates, in seconds.</summary>
    public static readonly GameSetting StaminaInterval = new("stamina_recover_second", 300);

    /// <summary>Number of video ads that the player can watch per day.</summary>
    public static readonly GameSetting VideoAdLimit = new("ad_view_limit", 0);

    /// <summary>Stamina for watching a video ad, in percent of the maximum stamina.</summary>
    public static readonly GameSetting VideoAdStamina = new("ad_recover_rate", 0);

    /// <summary>Price of a lesson per material card, in coins for each level of the trained card.</summary>
    public static readonly GameSetting LessonPriceRate = new("lesson_cost_rate", 100);

    /// <summary>Lesson experience from a material card with the same idol, in percent of the normal amount.</summary>
    public static readonly GameSetting SameIdolExp = new("lesson_same_bonus", 150);

    /// <summary>Lesson experience from a material card with the same charm, in percent of the normal amount.</summary>
    public static readonly GameSetting SameCharmExp = new("lesson_charm_bonus", 150);

    /// <summary>Limit for the total bonus of special cards in a stage, in percent. 100 means no bonus.</summary>
    public static readonly GameSetting SpecialBonusCap = new("effect_ratio_cap", 100);
}

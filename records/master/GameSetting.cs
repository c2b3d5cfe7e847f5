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
}

using System.Text.Json.Serialization;

namespace Velmira.Server;

/// <summary>A player's progress in the tower.</summary>
sealed class TowerState
{
    /// <summary>Ids of the characters that the player has liked today.</summary>
    [JsonPropertyName("Liked")]
    public HashSet<string> LikedToday { get; set; } = [];

    /// <summary>Purchases in the tower shop by item id.</summary>
    [JsonPropertyName("Bought")]
    public Dictionary<string, TowerPurchases> Purchases { get; set; } = [];
}

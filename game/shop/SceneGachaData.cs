using net;

namespace Velmira;

/// <summary>Asks the server for the cards of a draw.</summary>
public class SceneGachaData : Component
{
    public class GachaCardT
    {
        public CardInfo Card = new();
        public RarityT Rarity = RarityT.N;
    }
}

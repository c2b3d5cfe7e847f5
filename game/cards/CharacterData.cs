using net;

namespace Velmira;

/// <summary>The player's cards and teams.</summary>
public class CharacterData : Component
{
    public static CharacterData Instance => kx_uo.GetInstance<CharacterData>("Pazzle/CharacterData");

    public void RecvServer(ResponseUserProfile? response)
    {
    }
}

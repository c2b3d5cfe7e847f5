using net;

namespace Velmira;

/// <summary>What the last draw brought.</summary>
public class GachaResultData : Component
{
    public static List<SceneGachaData.GachaCardT> GachaCardSave = [];
    public static List<PresentInfo> GachaPresent = [];
}

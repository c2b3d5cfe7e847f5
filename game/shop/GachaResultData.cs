using net;

namespace Velmira;

/// <summary>What the last draw brought.</summary>
public class GachaResultData : Component
{
    // Written by the draw.
    public static List<SceneGachaData.GachaCardT> GachaCardSave = [];
    public static List<PresentInfo> GachaPresent = [];

    public List<SceneGachaData.GachaCardT> GachaCard = [];

    /// <summary>One of them is said.</summary>
    public string[] MofuSerif = ["結果はどうだった\nモフか～？", "結果はどうだった\nモフか～？"];

    public void InitMofuSerif()
    {
        if (Logined.Instance.IsLogined)
            Array.Fill(MofuSerif, WebMasterData.Instance.GetMessage(MessageId.DrawDone));
    }

    /// <summary>Without a login there are no cards to show.</summary>
    public void GachaCardInit() => GachaCard = Logined.Instance.IsLogined ? [.. GachaCardSave] : [];
}

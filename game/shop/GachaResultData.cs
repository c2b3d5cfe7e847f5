using net;

namespace Velmira;

/// <summary>The cards and presents from the last draw.</summary>
public class GachaResultData : Component
{
    // Set by SceneGachaData after a draw.
    public static List<SceneGachaData.GachaCardT> GachaCardSave = [];
    public static List<PresentInfo> GachaPresent = [];

    public List<SceneGachaData.GachaCardT> GachaCard = [];

    /// <summary>Lines for Mofu, the mascot. One of them is picked at random.</summary>
    public string[] MofuSerif = ["結果はどうだった\nモフか～？", "結果はどうだった\nモフか～？"];

    public void InitMofuSerif()
    {
        if (Logined.Instance.IsLogined)
            Array.Fill(MofuSerif, WebMasterData.Instance.GetMessage(MessageId.GachaCongratulations));
    }

    /// <summary>Loads the cards from the last draw, or none if the player isn't logged in.</summary>
    public void GachaCardInit() => GachaCard = Logined.Instance.IsLogined ? [.. GachaCardSave] : [];
}

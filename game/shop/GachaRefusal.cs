using System.Collections;
using vosk;

namespace Velmira;

/// <summary>Draws that the server refuses for good: asking again would not help.</summary>
public static class GachaRefusal
{
    public static bool IsFinal(int status) => status is SystemErrorCode.GACHA_NOT_EXIST or SystemErrorCode.GACHA_NOT_OPENED
        or SystemErrorCode.GACHA_LIMIT_COUNT or SystemErrorCode.GACHACOST_NOT_ENOUGHED or SystemErrorCode.CARD_LIMIT_COUNT;

    /// <summary>Says what is the matter, then leads to the menu, or to where the player can do something about it.</summary>
    public static IEnumerator Tell(int status, int mode, string gacha_id)
    {
        yield return status switch
        {
            SystemErrorCode.CARD_LIMIT_COUNT => GachaMenuMain.TellCardOver(),
            SystemErrorCode.GACHACOST_NOT_ENOUGHED => TellShortage(mode, gacha_id),
            _ => NoticeDialog.Show(MessageId.GachaOver, MessageId.GachaOverBody),
        };
        string? scene = GachaMenuMain.SceneOfPush();
        // The menu let the draw through, so the game knows the player wrongly.
        yield return UserPrefs.Instance.FetchProfile();
        NullScene.MoveNextRootScene(scene ?? "GachaMenu");
    }

    static IEnumerator TellShortage(int mode, string gacha_id)
    {
        var gacha = WebMasterData.Instance.Master.masterGacha.Find(row => row.id == gacha_id)!;
        string text = GachaMenuShortage.GetText(mode, gacha.cost_item_id, gacha.cost_count);
        return mode == (int)GachaMenuMain.ModeT.PayGacha
            ? NoticeDialog.Show("あとすこし！", text, CommonDialog.ButtonId.CLOSE, CommonDialog.ButtonId.GO_SHOP)
            : NoticeDialog.Show("あとすこし！", text);
    }
}

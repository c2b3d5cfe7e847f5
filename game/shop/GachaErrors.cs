using System.Collections;
using vosk;

namespace Velmira;

/// <summary>Handles errors that make it pointless to retry a draw.</summary>
public static class GachaErrors
{
    public static bool IsPermanent(int status) => status is SystemErrorCode.GACHA_NOT_EXIST or SystemErrorCode.GACHA_NOT_OPENED
        or SystemErrorCode.GACHA_LIMIT_COUNT or SystemErrorCode.GACHACOST_NOT_ENOUGHED or SystemErrorCode.CARD_LIMIT_COUNT;

    /// <summary>Shows the error, then opens the gacha menu or the screen chosen by the player.</summary>
    public static IEnumerator ShowAndLeave(int status, int mode, string gacha_id)
    {
        IEnumerator dialog = status switch
        {
            SystemErrorCode.CARD_LIMIT_COUNT => GachaMenuMain.ShowCardBoxFullNotice(),
            SystemErrorCode.GACHACOST_NOT_ENOUGHED => ShowShortage(mode, gacha_id),
            _ => NoticeDialog.Show(MessageId.GachaEnded, MessageId.GachaEndedBody),
        };
        yield return dialog;

        string? scene = GachaMenuMain.GetSceneChosenInDialog();

        // The menu allowed this draw but the server rejected it, so the local player data must be out of date.
        yield return UserPrefs.Instance.FetchProfile();
        NullScene.MoveNextRootScene(scene ?? "GachaMenu");
    }

    static IEnumerator ShowShortage(int mode, string gacha_id)
    {
        var gacha = WebMasterData.Instance.Master.masterGacha.Find(row => row.id == gacha_id)!;
        var gachaMode = (GachaMenuMain.ModeT)mode;
        string text = GachaMenuShortage.GetText(gachaMode, gacha.cost_item_id, gacha.cost_count);
        return gachaMode == GachaMenuMain.ModeT.PayGacha
            ? NoticeDialog.Show("あとすこし！", text, CommonDialog.ButtonId.CLOSE, CommonDialog.ButtonId.GO_SHOP)
            : NoticeDialog.Show("あとすこし！", text);
    }
}

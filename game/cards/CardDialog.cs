using System.Numerics;

namespace Velmira;

/// <summary>The questions and notices of the card screens.</summary>
public static class CardDialog
{
    const int RareWarningTitle = MessageId.RareCardsTitle, RareWarningBody = MessageId.RareCardsSelected;

    /// <summary>A master text, or the built-in one while there are none.</summary>
    public static string GetText(int message, string fallback) =>
        WebMasterData.Instance.IsRecv ? WebMasterData.Instance.GetMessage(message) : fallback;

    /// <summary>The callback closes it.</summary>
    public static void Open(string title, string body, int height, Action<CommonDialog.ButtonId> callback, params CommonDialog.ButtonId[] buttons) =>
        CommonDialog.Instance.Open(CreateInfo(title, body, height, buttons), callback);

    /// <summary>Closes by itself.</summary>
    public static void ShowNotice(string title, string body, int height)
    {
        var info = CreateInfo(title, body, height, CommonDialog.ButtonId.OK);
        info.ButtonPushAutoClose = true;
        CommonDialog.Instance.Open(info, null);
    }

    /// <summary>Asks before a card of three stars or more is given away.</summary>
    public static void ConfirmRareCards(int height, Action<CommonDialog.ButtonId> callback) => Open(
        GetText(RareWarningTitle, "警告"),
        GetText(RareWarningBody, "★★★以上のレアリティーのカードが含まれています。\nよろしいですか？"),
        height, callback, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);

    static CommonDialog.Info CreateInfo(string title, string body, int height, params CommonDialog.ButtonId[] buttons) =>
        new(title, body, buttons) { FrameSize = new Vector2(580, height) };
}

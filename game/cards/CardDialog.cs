using System.Numerics;

namespace Velmira;

/// <summary>The questions and notices of the card screens.</summary>
public static class CardDialog
{
    const int RareTitle = MessageId.WaitRare, RareBody = MessageId.RareCardsChosen;

    /// <summary>A master text, or the built-in one while there are none.</summary>
    public static string GetText(int message, string standard) =>
        WebMasterData.Instance.IsRecv ? WebMasterData.Instance.GetMessage(message) : standard;

    /// <summary>The callback closes it.</summary>
    public static void Ask(string title, string body, int height, Action<CommonDialog.ButtonId> callback, params CommonDialog.ButtonId[] buttons) =>
        CommonDialog.Instance.Open(MakeInfo(title, body, height, buttons), callback);

    /// <summary>Closes by itself.</summary>
    public static void Tell(string title, string body, int height)
    {
        var info = MakeInfo(title, body, height, CommonDialog.ButtonId.OK);
        info.ButtonPushAutoClose = true;
        CommonDialog.Instance.Open(info, null);
    }

    /// <summary>Asks before a card of three stars or more is given away.</summary>
    public static void AskRare(int height, Action<CommonDialog.ButtonId> callback) => Ask(
        GetText(RareTitle, "警告"),
        GetText(RareBody, "★★★以上のレアリティーのカードが含まれています。\nよろしいですか？"),
        height, callback, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);

    static CommonDialog.Info MakeInfo(string title, string body, int height, params CommonDialog.ButtonId[] buttons) =>
        new(title, body, buttons) { FrameSize = new Vector2(580, height) };
}

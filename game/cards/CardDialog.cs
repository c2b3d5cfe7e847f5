using System.Numerics;

namespace Velmira;

/// <summary>Dialogs shared by the card screens.</summary>
public static class CardDialog
{
    /// <summary>Lowest rarity for which <see cref="ConfirmRareCards"/> is shown.</summary>
    public const int MinRarityToConfirm = (int)RarityT.SR;

    /// <summary>Returns a message from the master data, or the fallback if the master data isn't loaded.</summary>
    public static string GetText(int message, string fallback) =>
        WebMasterData.Instance.IsRecv ? WebMasterData.Instance.GetMessage(message) : fallback;

    /// <summary>Opens a dialog that stays open until the callback closes it.</summary>
    public static void Open(string title, string body, int height, Action<CommonDialog.ButtonId> callback, params CommonDialog.ButtonId[] buttons) =>
        CommonDialog.Instance.Open(CreateInfo(title, body, height, buttons), callback);

    /// <summary>Opens a dialog that closes when the player taps OK.</summary>
    public static void ShowNotice(string title, string body, int height)
    {
        var info = CreateInfo(title, body, height, CommonDialog.ButtonId.OK);
        info.ButtonPushAutoClose = true;
        CommonDialog.Instance.Open(info, null);
    }

    /// <summary>Asks for confirmation before cards with three or more stars are used in a lesson or sold.</summary>
    public static void ConfirmRareCards(int height, Action<CommonDialog.ButtonId> callback) => Open(
        GetText(MessageId.RareCardsTitle, "警告"),
        GetText(MessageId.RareCardsSelected, "★★★以上のレアリティーのカードが含まれています。\nよろしいですか？"),
        height, callback, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);

    static CommonDialog.Info CreateInfo(string title, string body, int height, params CommonDialog.ButtonId[] buttons) =>
        new(title, body, buttons) { FrameSize = new Vector2(580, height) };
}

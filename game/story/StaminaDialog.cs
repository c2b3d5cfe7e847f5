using System.Collections;
using net;

namespace Velmira;

/// <summary>Dialog shown if the player has too little stamina for a stage. Offers ways to get more.</summary>
public static class StaminaDialog
{
    static UserData User => UserPrefs.Instance.User;

    public static bool HasEnoughStamina(MasterStage stage) => User.Resource.stamina >= stage.stamina;

    /// <summary>Shows the dialog. Afterwards, the player may have enough stamina, or a shop may be opening.</summary>
    public static IEnumerator Show(MasterStage stage, AdsManager ads)
    {
        string title = WebMasterData.Instance.GetMessage(MessageId.NotEnoughStamina);

        // A refill adds a full gauge to the current stamina. It isn't available if the gauge is already full.
        int stamina = User.Resource.stamina;
        bool canRefill = stamina < User.StaminaMax;
        int staminaAfterRefill = canRefill ? stamina + User.StaminaMax : stamina;
        if (staminaAfterRefill < stage.stamina)
        {
            yield return NoticeDialog.Show(title, Text(MessageId.StaminaNeeded, stage));
            yield break;
        }

        if (GetAlternativeToShop(ads) is { } alternative)
            yield return NoticeDialog.Show(CreateChoice(title, Text(MessageId.ChooseStaminaRecovery, stage), alternative));
        else
            yield return NoticeDialog.Show(title, Text(MessageId.ConfirmOpenShopForStamina, stage), CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);

        yield return HandleChoice(CommonDialog.Instance.GetPushButton(), ads);
    }

    /// <summary>Opens a shop or shows a video ad, depending on the button that the player has pressed.</summary>
    static IEnumerator HandleChoice(CommonDialog.ButtonId pressedButton, AdsManager ads)
    {
        switch (pressedButton)
        {
            case CommonDialog.ButtonId.YES or CommonDialog.ButtonId.GO_SHOP:
                NullScene.MoveNextRootScene("Shop");
                break;
            case CommonDialog.ButtonId.GO_YAGI_SHOP:
                NullScene.MoveNextScene("TowerMain");
                break;
            case CommonDialog.ButtonId.ADS:
                ads.ShowStaminaAd();
                while (ads.IsBusy)
                    yield return null;
                break;
        }
    }

    /// <summary>Returns the button for a video ad or the tower shop, or null if neither is available.</summary>
    static CommonDialog.ButtonId? GetAlternativeToShop(AdsManager ads)
    {
        if (ads.ViewCount >= 1)
            return CommonDialog.ButtonId.ADS;
        bool isTowerEnabled = GameConfig.IsEnabled("enable_tower");
        return isTowerEnabled ? CommonDialog.ButtonId.GO_YAGI_SHOP : null;
    }

    static CommonDialog.Info CreateChoice(string title, string text, CommonDialog.ButtonId option)
    {
        var info = new CommonDialog.Info(title, text, CommonDialog.ButtonId.GO_SHOP, option, CommonDialog.ButtonId.CANCEL)
        {
            FrameSize = new(600, 550), FrameInsideGap = new(40, 90), ButtonNewLine = true,
        };
        info.Body.OffsetY = 100;
        return info;
    }

    static string Text(int message, MasterStage stage) => WebMasterData.Instance.GetMessage(message)
        .Replace("{0}", $"{stage.stamina}").Replace("{1}", $"{User.Resource.stamina}");
}

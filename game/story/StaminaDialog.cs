using System.Collections;
using net;

namespace Velmira;

/// <summary>Tells that a stage costs more stamina than the player has, and offers the ways to more that there are today.</summary>
public static class StaminaDialog
{
    static UserData User => UserPrefs.Instance.User;

    public static bool HasEnoughStamina(MasterStage stage) => User.Resource.stamina >= stage.stamina;

    /// <summary>Afterwards the player may have more stamina, or be on the way to a shop.</summary>
    public static IEnumerator Show(MasterStage stage, AdsManager ads)
    {
        int refill = User.Resource.stamina < User.StaminaMax ? User.StaminaMax : 0;
        string title = WebMasterData.Instance.GetMessage(MessageId.NotEnoughStamina);
        if (User.Resource.stamina + refill < stage.stamina)
        {
            yield return NoticeDialog.Show(title, Text(MessageId.StaminaNeeded, stage));
            yield break;
        }
        CommonDialog.ButtonId? third = ads.ViewCount >= 1 ? CommonDialog.ButtonId.ADS
            : GameConfig.GetInt("enable_tower", 0) == 1 ? CommonDialog.ButtonId.GO_YAGI_SHOP
            : null;
        yield return NoticeDialog.Show(third is not { } way
            ? new CommonDialog.Info(title, Text(MessageId.ConfirmOpenShopForStamina, stage), CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES)
            : CreateChoice(title, Text(MessageId.ChooseStaminaRecovery, stage), way));
        switch (CommonDialog.Instance.GetPushButton())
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

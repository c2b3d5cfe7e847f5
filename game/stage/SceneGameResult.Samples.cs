using System.Collections;
using net;

namespace Velmira;

/// <summary>Sample data for opening the result or the puzzle without a server.</summary>
public partial class SceneGameResult
{
    void PlaySample()
    {
        SetScore(score: 10000, init_score: 1000);
        SetBonus(val: 5000, is_perfect: false);
        SetCoin(1000);
        SetPresent(["5", "4", "5", "3", "0"], [1, 1, 1, 1, 1]);
        StartRoutine(RequestResultNextFrame());
    }

    IEnumerator RequestResultNextFrame()
    {
        yield return null;
        RequestPazzleResult();
    }

    void ShowSampleResult()
    {
        const int ClearScore = 15000;
        SpAttack.SetActive(false);
        bool success = pazzleScore + rhythmBonus >= ClearScore;
        List<RewardInfo> rewards = [.. presentIds.Select(CreateSampleReward)];
        SetupResult(success, ClearRank.None, score: 0, earnedCoins, exp: earnedCoins / 2, rewards);
    }

    /// <param name="id">Ends with the number of the box type.</param>
    static RewardInfo CreateSampleReward(string id, int index)
    {
        const int CoinBoxTypeCount = 4;
        string boxNumber = id.Split('_')[^1];
        _ = int.TryParse(boxNumber, out int boxType);
        if (boxType < CoinBoxTypeCount)
            return new RewardInfo { rarity = boxType + 1, itemType = ItemKind.Item, itemId = ItemIds.Coins, count = 500 * (index + 1) };
        return new RewardInfo { rarity = boxType + 1, itemType = ItemKind.SoundPart, itemId = "sound_collection_001", count = 1 };
    }

    IEnumerator ShowSampleDialogs()
    {
        yield return ShowRankUp(oldRank: 9, newRank: 10, oldStamina: 90, newStamina: 100);
        yield return PanelDialog.Show(RootFirstGift, "ダイヤ", 5);
        SetClearRank(1);
        yield return PanelDialog.Show(RootClearRank, "ダイヤ", 5);
        yield return PanelDialog.Show(RootOrnament, "金のもふ", 5);
        yield return ShowPicturePieceDialog("GalleryIcon_01_001_002", "新しいギャラリーパーツを獲得したよ！");
        yield return ShowMusicRecordPieceDialog("Sound_icn_01_030_01", "サウンドパーツを獲得したよ！");
        PanelDialog.Close();
    }
}

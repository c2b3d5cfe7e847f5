using net;

namespace Velmira;

/// <summary>A title, and what the player gets with it.</summary>
public sealed class TitleRow : Component
{
    public Picture Title;
    public Label Reward;

    /// <param name="reward">Null for a player who has not reached any.</param>
    public void Show(PointReward? reward)
    {
        var title = WebMasterData.Instance.Master?.masterTitle?.Find(row => row.id == reward?.TitleId);
        if (reward != null && title == null)
            Log.Line($"MasterTitle: id=[{reward.TitleId}] NotFind!");
        else
            Common.SetTexture(Title, CommonResourceLoad.LoadTextureIdolRank(title?.image_path ?? "Idolrank_00"));
        Reward.Text = reward?.Item is { Id.Length: > 0 } item ? $"{WebMasterData.Instance.GetRewardName(item.Type, item.Id)}×{item.Count:N0}" : "なし";
    }
}

using net;

namespace Velmira;

/// <summary>A title that players can earn in an event, with its reward.</summary>
public sealed class TitleRow : Component
{
    public Picture Title;
    public Label Reward;

    /// <param name="reward">Null if the player has no title yet.</param>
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

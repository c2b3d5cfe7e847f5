using net;

namespace Velmira;

/// <summary>A title that players can earn in an event, with its reward.</summary>
public sealed class TitleRow : Component
{
    const string NoTitleImage = "Idolrank_00";

    public Picture Title;
    public Label Reward;

    /// <summary>Number of points required. Null outside the list of all titles.</summary>
    public Label? Points;

    /// <param name="reward">Null if the player has no title yet.</param>
    public void Show(PointReward? reward)
    {
        if (reward == null)
            ShowTitle(NoTitleImage);
        else if (WebMasterData.Instance.Master?.masterTitle?.Find(row => row.id == reward.TitleId) is { } title)
            ShowTitle(title.image_path ?? NoTitleImage);
        else
            Log.Line($"MasterTitle: id=[{reward.TitleId}] NotFind!");

        Reward.Text = "なし";
        if (reward?.Item is { Id.Length: > 0 } item)
            Reward.Text = $"{WebMasterData.Instance.GetRewardName(item.Type, item.Id)}×{item.Count:N0}";

        if (Points != null && reward != null)
            Points.Text = $"{reward.Point:N0}いいね♥";
    }

    void ShowTitle(string image) => Common.SetTexture(Title, CommonResourceLoad.LoadTextureIdolRank(image));
}

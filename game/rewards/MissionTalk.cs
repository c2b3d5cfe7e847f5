namespace Velmira;

/// <summary>
/// Speech bubble of Mofu, the mascot. Shows the reward for clearing all missions in the tab. When the player has
/// received it, Mofu says when there are new missions.
/// </summary>
public sealed class MissionTalk : Component
{
    public SceneObject Finished, Whole;
    public Label Progress;
    public Sprite Prize;

    public void Show(MissionPanelData.MissionT missions)
    {
        var reward = missions.Complete.Find(static reward => !reward.IsReceived);
        Finished.SetActive(reward == null);
        Whole.SetActive(reward != null);
        if (reward == null)
            return;

        List<MissionPanelData.CellT> cells = [.. missions.Panel.SelectMany(static panel => panel.Cell)];
        int receivedCount = cells.Count(static cell => cell.IsReceived);
        Progress.Text = $"{receivedCount} / {cells.Count}";
        Common.SetIconAtlas(Prize, reward.ItemType, reward.ItemId);
    }
}

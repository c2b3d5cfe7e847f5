namespace Velmira;

/// <summary>A mission that covers one of the nine parts of a picture.</summary>
public sealed class MissionCell : Component
{
    public Label Text, Progress, Count;
    public Sprite Cover, Prize;

    /// <summary>Effect played while the cover fades out.</summary>
    public SceneObject Open;

    /// <summary>Shows the mission, or hides the cell if the reward has been received.</summary>
    public void Show(MissionPanelData.CellT mission)
    {
        Self.SetActive(!mission.IsReceived);
        Text.Text = mission.CellText;
        Progress.Text = mission.GetProgressText(" / ");
        Common.SetIconAtlas(Prize, mission.ItemType, mission.ItemId);
        Count.Text = mission.ItemCount > 1 ? $"{mission.ItemCount:N0}" : "";
    }
}

namespace Velmira;

/// <summary>Covers a ninth of a picture with a mission.</summary>
public sealed class MissionCell : Component
{
    public Label Text, Progress, Count;
    public Sprite Cover, Prize;

    /// <summary>The light in which the cover vanishes.</summary>
    public SceneObject Open;

    /// <summary>When its reward was received it is gone: its part of the picture shows.</summary>
    public void Show(MissionPanelData.CellT mission)
    {
        Self.SetActive(mission.State != MissionPanelData.StateT.Receive);
        Text.Text = mission.CellText;
        Progress.Text = mission.GetProgressText(" / ");
        Common.SetIconAtlas(Prize, mission.ItemType, mission.ItemId);
        Count.Text = mission.ItemCount > 1 ? $"{mission.ItemCount:N0}" : "";
    }
}

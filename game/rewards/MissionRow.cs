using System.Numerics;

namespace Velmira;

/// <summary>A mission in a list.</summary>
public sealed class MissionRow : Component
{
    static readonly Color Gray = new(0.5f, 0.5f, 0.5f);

    public Sprite Frame, Icon;
    public Label Reward, Text, Progress;
    public Slider Way;

    /// <summary>Takes the place of the way when the reward was received.</summary>
    public TweenScale Ribbon;

    /// <summary>The light that announces it.</summary>
    public SceneObject Light;

    public void Show(MissionPanelData.CellT mission)
    {
        Common.SetIconAtlas(Icon, mission.ItemType, mission.ItemId);
        Reward.Text = WebMasterData.Instance.GetRewardName(mission.ItemType, mission.ItemId)
            + (mission.ItemType == ItemKind.Card && mission.ItemCount <= 1 ? "" : $" × {mission.ItemCount:N0}");
        Text.Text = mission.CellText.Replace("\n", "");
        Progress.Text = mission.GetProgressText("/");
        Way.Value = Math.Min((float)mission.NowCnt / Math.Max(mission.MaxCnt, 1), 1);
        if (mission.State != MissionPanelData.StateT.Receive)
            return;
        ShowReceived();
        Ribbon.Enabled = false;
        Ribbon.Self.Scale = Vector3.One;
    }

    /// <summary>Turns grey and has its ribbon stamped on.</summary>
    public void ShowReceived()
    {
        Frame.Color = Icon.Color = Reward.Color = Gray;
        Way.Self.SetActive(false);
        Progress.Self.SetActive(false);
        Light.SetActive(false);
        Ribbon.Self.SetActive(true);
    }
}

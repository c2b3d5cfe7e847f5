using System.Numerics;

namespace Velmira;

public sealed class MissionRow : Component
{
    static readonly Color Gray = new(0.5f, 0.5f, 0.5f);

    public Sprite Frame, Icon;
    public Label Reward, Text, Progress;
    public Slider Way;

    /// <summary>Replaces the progress bar after the reward has been received.</summary>
    public TweenScale Ribbon;

    /// <summary>Highlights the row while its reward is being received.</summary>
    public SceneObject Light;

    public void Show(MissionPanelData.CellT mission)
    {
        Common.SetIconAtlas(Icon, mission.ItemType, mission.ItemId);
        string reward = WebMasterData.Instance.GetRewardName(mission.ItemType, mission.ItemId);
        bool isSingleCard = mission.ItemType == ItemKind.Card && mission.ItemCount <= 1;
        Reward.Text = isSingleCard ? reward : $"{reward} × {mission.ItemCount:N0}";

        Text.Text = mission.CellText.Replace("\n", "");
        Progress.Text = mission.GetProgressText("/");
        Way.Value = Math.Min((float)mission.NowCnt / Math.Max(mission.MaxCnt, 1), 1);

        if (!mission.IsReceived)
            return;
        MarkAsClaimed();
        // Skip the ribbon's animation.
        Ribbon.Enabled = false;
        Ribbon.Self.Scale = Vector3.One;
    }

    /// <summary>Grays out the row and shows the ribbon.</summary>
    public void MarkAsClaimed()
    {
        Frame.Color = Icon.Color = Reward.Color = Gray;
        Way.Self.SetActive(false);
        Progress.Self.SetActive(false);
        Light.SetActive(false);
        Ribbon.Self.SetActive(true);
    }
}

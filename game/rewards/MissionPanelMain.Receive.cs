using System.Collections;
using System.Numerics;

namespace Velmira;

/// <summary>
/// Receives all that is cleared, picture by picture and tab by tab; the player only says OK. The reward for a whole type
/// follows when the walk leaves it.
/// </summary>
public partial class MissionPanelMain
{
    const int MostAtOnce = 10;

    /// <summary>Its children are the dialog of a mission, the cheers for a whole type, and the dialog of its reward.</summary>
    public SceneObject ReceiveRoot;

    bool receiveDialogOk;

    static bool IsClear(MissionPanelData.CellT cell) => cell.State == MissionPanelData.StateT.Clear;

    bool ChkCompleteMission(int type) => missionData.MissionList[type].Complete.Exists(IsClear);

    bool HasReward(int type) => missionData.MissionList[type].Panel.Exists(HasReward) || ChkCompleteMission(type);

    static bool HasReward(MissionPanelData.PanelT panel) => panel.Cell.Exists(IsClear);

    IEnumerator ReceiveRewardScene()
    {
        for (int type = execMission; type < (int)MissionT.Max; type++)
        {
            if (!HasReward(type))
                continue;
            if (type != execMission)
            {
                Common.PlaySe("SE_TAP");
                execMission = type;
                ShowMission();
                MissionArrowBase.SetActive(false);
                yield return Wait.Seconds(0.3f);
            }
            for (int panel = 0; panel < Mission.Panel.Count; panel++)
            {
                if (!HasReward(Mission.Panel[panel]))
                    continue;
                while (execPanel[type] < panel)
                {
                    yield return MovePanel(1);
                    if (execPanel[type] < panel)
                        yield return Wait.Seconds(0.2f);
                }
                yield return ReceivePanel();
            }
            if (ChkCompleteMission(type))
                yield return CompleteMissionScene(type);
        }
        ShowArrows();
    }

    IEnumerator ReceivePanel()
    {
        List<MissionPanelData.CellT> cleared = Cells.FindAll(IsClear);
        yield return WebAPIMissionReceive(cleared);
        if (cleared.Count == 0)
            yield break;
        yield return Wait.Seconds(0.3f);
        Common.PlaySe("BLOCK_BURST");
        StartOpenCellAnime(cleared);
        yield return Wait.Seconds(1.3f);
        foreach (var cell in cleared)
            if (IsPanel(execMission))
                PlaceOf(cell).SetActive(false);
            else
                SetReceived(PlaceOf(cell));
        yield return Wait.Seconds(0.4f);

        Common.PlaySe("SE_OK");
        foreach (var cell in cleared)
        {
            var dialog = ShowDialog("Receive");
            Common.SetIconAtlas(dialog.FindChild("icon").Get<Sprite>(), cell.ItemType, cell.ItemId);
            dialog.FindChild("reward").Get<Label>().Text = RewardOf(cell);
            dialog.FindChild("detail").Get<Label>().Text = cell.DetailText;
            yield return WaitForOk(0.1f);
        }
        ReceiveRoot.SetActive(false);
        yield return Wait.Seconds(0.3f);
    }

    /// <summary>The cover of a picture, or the row of a list.</summary>
    SceneObject PlaceOf(MissionPanelData.CellT cell)
    {
        var root = missionRoot[execMission];
        return (IsPanel(execMission) ? root.Child(execPanel[execMission]).FindChild("CellRoot") : root.FindChild("Grid")).Child(Cells.IndexOf(cell));
    }

    void StartOpenCellAnime(List<MissionPanelData.CellT> cleared)
    {
        foreach (var cell in cleared)
            PlaceOf(cell).FindChild(IsPanel(execMission) ? "Open" : "GetPanel").SetActive(true);
        if (!IsPanel(execMission))
            AdjustScroll(Cells.IndexOf(cleared[0]));
    }

    /// <summary>Brings the first received row into view.</summary>
    void AdjustScroll(int row)
    {
        var camera = missionRoot[execMission].FindChild("Camera");
        var (corners, grid) = (camera.Get<Viewport>(), missionRoot[execMission].FindChild("Grid").Get<Grid>());
        int rowsInView = (int)((corners.TopLeft.Position.Y - corners.BottomRight.Position.Y) / grid.CellHeight);
        if (row >= rowsInView)
            camera.Position -= new Vector3(0, row * grid.CellHeight, 0);
    }

    IEnumerator CompleteMissionScene(int type)
    {
        List<MissionPanelData.CellT> rewards = missionData.MissionList[type].Complete.FindAll(IsClear);
        yield return WebAPIMissionReceive(rewards);
        if (rewards.Count == 0)
            yield break;
        ShowDialog("Complete");
        Common.PlaySe("RES_SUCCESS");
        yield return Wait.Seconds(2.3f);
        kx_uo.GetSound().PlayVoice("VO_TENS_MAX");
        yield return Wait.Seconds(1.3f);
        foreach (var reward in rewards)
        {
            Common.PlaySe("GACHA_RARE_2");
            yield return Wait.Seconds(0.2f);
            var dialog = ShowDialog("CompleteReward");
            Common.SetIconAtlas(dialog.FindChild("Item").Get<Sprite>(), reward.ItemType, reward.ItemId);
            dialog.FindChild("Message").Get<Label>().Text = RewardOf(reward);
            yield return WaitForOk(0.2f);
        }
        ReceiveRoot.SetActive(false);
        yield return Wait.Seconds(0.5f);
    }

    SceneObject ShowDialog(string name)
    {
        ReceiveRoot.SetActive(true);
        foreach (var dialog in ReceiveRoot.Children)
            dialog.SetActive(dialog.Name == name);
        return ReceiveRoot.FindChild(name);
    }

    public void OnClickReceiveDialogOk() => receiveDialogOk = true;

    IEnumerator WaitForOk(float pause)
    {
        receiveDialogOk = false;
        while (!receiveDialogOk)
            yield return null;
        Common.PlaySe("SE_OK");
        yield return Wait.Seconds(pause);
        foreach (var dialog in ReceiveRoot.Children)
            dialog.SetActive(false);
    }

    /// <summary>Leaves in the list what was received: at midnight the missions of the day begin anew.</summary>
    IEnumerator WebAPIMissionReceive(List<MissionPanelData.CellT> cleared)
    {
        foreach (var batch in cleared.Chunk(MostAtOnce))
        {
            List<string> ids = [.. batch.Select(static cell => cell.MissionId)];
            yield return RequestRoutine.Send<net.ResponseMissionReceive>(answer => net.WebAPI.MissionReceive(answer, ids), response =>
            {
                UserPrefs.Instance.WebModifyMissionInfo(response.missions);
                UserPrefs.Instance.User.PresentCount = response.presentCount;
                missionData.UpdateUserData();
            });
        }
        cleared.RemoveAll(static cell => cell.State != MissionPanelData.StateT.Receive);
    }
}

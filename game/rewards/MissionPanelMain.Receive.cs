using System.Collections;

namespace Velmira;

/// <summary>
/// Claims the rewards for all cleared missions automatically, one tab after another. They arrive in the present box.
/// The player only has to close the dialogs.
/// </summary>
public partial class MissionPanelMain
{
    const int MaxMissionsPerRequest = 10;

    /// <summary>Pause between two steps, in seconds, so that the player can follow them.</summary>
    const float StepPause = 0.3f;

    public SceneObject ReceiveRoot;

    public PrizeDialog Receive;

    // Animation and reward for clearing all missions in a tab.
    public SceneObject Complete;
    public PrizeDialog CompleteReward;

    bool receiveDialogOk;

    static bool HasPendingReward(MissionPanelData.CellT cell) => cell.State == MissionPanelData.StateT.Clear;

    bool ChkCompleteMission(int type) => missionData.MissionList[type].Complete.Exists(HasPendingReward);

    bool HasReward(int type) => missionData.MissionList[type].Panel.Exists(HasReward) || ChkCompleteMission(type);

    static bool HasReward(MissionPanelData.PanelT panel) => panel.Cell.Exists(HasPendingReward);

    IEnumerator ReceiveRewardScene()
    {
        for (int type = currentType; type < (int)MissionT.Max; type++)
        {
            if (!HasReward(type))
                continue;
            if (type != currentType)
                yield return OpenNextTab(type);

            // The completion dialog would open at once, so let the player see the tab first.
            bool isOnlyCompletionLeft = !CurrentMission.Panel.Exists(HasReward);
            if (isOnlyCompletionLeft)
                yield return Wait.Seconds(StepPause);

            for (int panel = 0; panel < CurrentMission.Panel.Count; panel++)
            {
                if (!HasReward(CurrentMission.Panel[panel]))
                    continue;
                yield return MoveToPanel(panel);
                yield return ClaimPanelRewards();
            }

            if (ChkCompleteMission(type))
                yield return CompleteMissionScene(type);
        }

        UpdateArrows();
    }

    IEnumerator OpenNextTab(int type)
    {
        Common.PlaySe("SE_TAP");
        panelIndexes[currentType] = 0;
        OpenTab(type);
        MissionArrowBase.SetActive(false);
        yield return Wait.Seconds(StepPause);
    }

    IEnumerator MoveToPanel(int panel)
    {
        while (panelIndexes[currentType] < panel)
        {
            yield return MovePanel(1);
            if (panelIndexes[currentType] < panel)
                yield return Wait.Seconds(0.2f);
        }
    }

    IEnumerator ClaimPanelRewards()
    {
        List<MissionPanelData.CellT> received = [];
        yield return WebAPIMissionReceive(CurrentCells.FindAll(HasPendingReward), received);
        if (received.Count == 0)
            yield break;

        yield return Wait.Seconds(StepPause);
        yield return UncoverCells(received);
        yield return ShowRewards(received);
        yield return Wait.Seconds(StepPause);
    }

    IEnumerator UncoverCells(List<MissionPanelData.CellT> received)
    {
        Common.PlaySe("BLOCK_BURST");
        StartOpenCellAnime(received);
        yield return Wait.Seconds(1.3f);

        foreach (var cell in received)
        {
            int index = CurrentCells.IndexOf(cell);
            if (HasPictures(currentType))
                CurrentPicture.Cell(index).Self.SetActive(false);
            else
                CurrentList.GetRow(index).MarkAsClaimed();
        }

        Talk.Show(CurrentMission);
        yield return Wait.Seconds(0.4f);
    }

    IEnumerator ShowRewards(List<MissionPanelData.CellT> received)
    {
        Common.PlaySe("SE_OK");
        foreach (var cell in received)
        {
            ShowDialog(Receive.Self);
            Receive.Show(cell.ItemType, cell.ItemId, cell.ItemCount, cell.DetailText);
            yield return WaitForOk(pause: 0.1f);
        }

        ReceiveRoot.SetActive(false);
    }

    MissionPicture CurrentPicture => missionRoot[currentType].Child(panelIndexes[currentType]).Get<MissionPicture>();

    MissionList CurrentList => missionRoot[currentType].Get<MissionList>();

    void StartOpenCellAnime(List<MissionPanelData.CellT> received)
    {
        bool isPanel = HasPictures(currentType);
        foreach (var cell in received)
        {
            int index = CurrentCells.IndexOf(cell);
            var effect = isPanel ? CurrentPicture.Cell(index).Open : CurrentList.GetRow(index).Light;
            effect.SetActive(true);
        }

        if (!isPanel)
            CurrentList.ScrollTo(CurrentCells.IndexOf(received[0]));
    }

    IEnumerator CompleteMissionScene(int type)
    {
        List<MissionPanelData.CellT> received = [];
        yield return WebAPIMissionReceive(missionData.MissionList[type].Complete.FindAll(HasPendingReward), received);
        if (received.Count == 0)
            yield break;

        ShowDialog(Complete);
        Common.PlaySe("RES_SUCCESS");
        yield return Wait.Seconds(2.3f);
        kx_uo.GetSound().PlayVoice("VO_TENS_MAX");
        yield return Wait.Seconds(1.3f);

        foreach (var reward in received)
        {
            Common.PlaySe("GACHA_RARE_2");
            yield return Wait.Seconds(0.2f);
            ShowDialog(CompleteReward.Self);
            CompleteReward.Show(reward.ItemType, reward.ItemId, reward.ItemCount);
            yield return WaitForOk(pause: 0.2f);
        }

        ReceiveRoot.SetActive(false);
        Talk.Show(CurrentMission);
        yield return Wait.Seconds(0.5f);
    }

    void ShowDialog(SceneObject dialog)
    {
        ReceiveRoot.SetActive(true);
        foreach (var other in ReceiveRoot.Children)
            other.SetActive(other == dialog);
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

    /// <summary>
    /// Claims the rewards for cleared missions. Adds the accepted missions to <paramref name="received"/>. The
    /// server can reject some, for example if daily missions have been reset at midnight.
    /// </summary>
    IEnumerator WebAPIMissionReceive(List<MissionPanelData.CellT> cleared, List<MissionPanelData.CellT> received)
    {
        if (!Logined.Instance.IsLogined)
        {
            cleared.ForEach(static sample => sample.State = MissionPanelData.StateT.Receive);
            received.AddRange(cleared);
            yield break;
        }

        foreach (var batch in cleared.Chunk(MaxMissionsPerRequest))
        {
            List<string> ids = [.. batch.Select(static cell => cell.MissionId)];
            yield return RequestRoutine.Send<net.ResponseMissionReceive>(callback => net.WebAPI.MissionReceive(callback, ids), response =>
            {
                UserPrefs.Instance.WebModifyMissionInfo(response.missions);
                UserPrefs.Instance.User.PresentCount = response.presentCount;
                missionData.UpdateUserData();
            });
        }

        // UpdateUserData has updated the state of the accepted missions.
        received.AddRange(cleared.Where(static cell => cell.IsReceived));
    }
}

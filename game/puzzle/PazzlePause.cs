using net;

namespace Velmira;

/// <summary>The pause window, in which the player can give up the stage.</summary>
public class PazzlePause : Component
{
    public SceneObject Root;

    /// <summary>Animation of the window. It uses real time, because the time scale is 0 during a pause.</summary>
    public AnimPlayer AnimWindow;

    public SceneObject PauseButton;
    public Label LabelMaking, LabelMakingInfo, LabelStageClear;

    /// <summary>How long the pause button stays hidden after a pause, in seconds.</summary>
    public float pauseButtonHideTime = 5;

    kx_SystemSound sound;
    PazzleManager manager;
    bool isPaused;
    bool isClosing;
    float buttonHideTimeLeft = -1;

    public void SetPause(bool active)
    {
        if (active == isPaused)
            return;

        isPaused = active;
        isClosing = !active;
        if (active)
            Open();
        else
            AnimWindow.Play("pause_out");
    }

    void Open()
    {
        Root.SetActive(true);
        AnimWindow.Play("pause_in");
        PauseButton.SetActive(false);
        kx_u.SetPause(true);
        Setup();
        sound.PlaySe("PAUSE");
        Clock.Scale = 0;
    }

    public bool IsPause() => isPaused;

    public void PushClose()
    {
        if (!isPaused || kx_uo.IsFade())
            return;
        SetPause(false);
        sound.PlaySe("SE_CANCEL");
    }

    /// <summary>
    /// Asks whether to give up the stage. Does nothing while the pause window is closing. Otherwise, the stage would
    /// continue behind the dialog.
    /// </summary>
    public void PushRetire()
    {
        if (isPaused && !kx_uo.IsFade())
            OpenRetireDialog();
    }

    public void PushCharaStatus(int num) => kx_u.PRINT($"Push chara status {num}");

    /// <summary>Shows the stage drama and the goal of the stage.</summary>
    public void Setup()
    {
        var drama = PazzleSkill.Instance.GetSlotData(PazzleSkill.SkillSlotNum.MAKING);
        LabelMaking.Text = RemoveLineBreaks(drama?.Name);
        LabelMakingInfo.Text = RemoveLineBreaks(drama?.Desc);
        LabelStageClear.Text = PazzleData.StageClear;
    }

    public void OpenRetireDialog()
    {
        string title = "リタイア";
        string text = "パズルで得たプレゼントや\nコインは獲得できません。\nよろしいですか？";

        var master = WebMasterData.Instance;
        if (master != null && master.Master != null)
        {
            title = master.GetMessage(MessageId.ConfirmGiveUp);
            text = master.GetMessage(MessageId.GiveUpWarning);
        }

        var info = new CommonDialog.Info(title, text, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES)
        {
            // A delay would never end, because the time scale is 0.
            PushCloseTime = 0,
            ButtonPushAutoClose = true,
        };
        CommonDialog.Instance.Open(info, CloseRetireDialog);
    }

    public void CloseRetireDialog(CommonDialog.ButtonId res)
    {
        if (res != CommonDialog.ButtonId.YES)
            return;

        Clock.Scale = 1;
        PazzleEntrance.PazzleClearScenario = "";
        sound.StopBgm();
        RequestPazzleRetire();
    }

    /// <summary>Notifies the server that the player has given up.</summary>
    public void RequestPazzleRetire()
    {
        if (!SceneGame.IsServerConnect())
        {
            MoveSceneBack();
            return;
        }

        WebAPI.StoryPuzzleResult(ResponsePazzleRetire, new()
        {
            gameId = SceneGame.GameId, rewards = [], collectionEventItems = [], gatherRankingEventItem = [],
        });
    }

    public void ResponsePazzleRetire(ResponseStoryPuzzleResult response, int error)
    {
        if (error != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestPazzleRetire);
            return;
        }

        UserPrefs.Instance.ApplyPuzzleResult(response);
        MoveSceneBack();
    }

    public void MoveSceneBack()
    {
        CommonDialog.Instance.Close();
        if (manager != null)
            manager.PushBack();
    }

    protected override void OnCreate()
    {
        sound = kx_uo.GetSound();
        manager = SceneObject.Find<PazzleManager>();
    }

    protected override void OnStart() =>
        pauseButtonHideTime = GameConfig.GetFloat("pause_limit_release_time", pauseButtonHideTime);

    protected override void OnFrame()
    {
        if (buttonHideTimeLeft <= 0 || kx_u.GetPause())
            return;
        buttonHideTimeLeft -= Clock.Delta;
        if (buttonHideTimeLeft <= 0)
            PauseButton.SetActive(true);
    }

    protected override void OnLateFrame()
    {
        if (!isClosing || AnimWindow.NormalizedTime < 1)
            return;

        isClosing = false;
        Root.SetActive(false);
        kx_u.SetPause(false);
        Clock.Scale = 1;

        buttonHideTimeLeft = pauseButtonHideTime;
        PauseButton.SetActive(buttonHideTimeLeft <= 0);
    }

    /// <summary>Ends the pause, so that the next screen isn't paused.</summary>
    protected override void OnEnd()
    {
        Clock.Scale = 1;
        kx_u.SetPause(false);
    }

    static string RemoveLineBreaks(string? text) => text?.Replace("\n", "") ?? "";
}

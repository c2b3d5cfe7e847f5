using net;

namespace Velmira;

/// <summary>The pause window, from which a stage can be given up.</summary>
public class PazzlePause : Component
{
    public SceneObject Root;

    /// <summary>Moves on real time: the stage's own stands still.</summary>
    public AnimPlayer AnimWindow;

    public SceneObject PauseButton;
    public Label LabelMaking, LabelMakingInfo, LabelStageClear;

    /// <summary>Seconds of play until the next pause.</summary>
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
        if (!active)
        {
            AnimWindow.Play("pause_out");
            return;
        }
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

    /// <summary>A closing window asks nothing more: the stage would go on behind the question.</summary>
    public void PushRetire()
    {
        if (isPaused && !kx_uo.IsFade())
            OpenRetireDialog();
    }

    public void PushCharaStatus(int num) => kx_u.PRINT($"Push chara status {num}");

    public void Setup()
    {
        var drama = PazzleSkill.Instance.GetSlotData(PazzleSkill.SkillSlotNum.MAKING);
        LabelMaking.Text = RemoveLineBreaks(drama?.Name);
        LabelMakingInfo.Text = RemoveLineBreaks(drama?.Desc);
        LabelStageClear.Text = PazzleData.StageClear;
    }

    public void OpenRetireDialog()
    {
        bool texts = WebMasterData.Instance != null && WebMasterData.Instance.Master != null;
        CommonDialog.Instance.Open(new CommonDialog.Info(
            texts ? WebMasterData.Instance!.GetMessage(MessageId.ConfirmGiveUp) : "リタイア",
            texts ? WebMasterData.Instance!.GetMessage(MessageId.GiveUpWarning) : "パズルで得たプレゼントや\nコインは獲得できません。\nよろしいですか？",
            CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES)
        {
            // No time passes that a delay could wait for.
            PushCloseTime = 0,
            ButtonPushAutoClose = true,
        }, CloseRetireDialog);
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

    /// <summary>Tells the server that the play is over.</summary>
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

    /// <summary>Whatever takes the player out of a halted stage, the next screen moves.</summary>
    protected override void OnEnd()
    {
        Clock.Scale = 1;
        kx_u.SetPause(false);
    }

    static string RemoveLineBreaks(string? text) => text?.Replace("\n", "") ?? "";
}

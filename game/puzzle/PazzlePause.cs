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

    kx_SystemSound m_sound;
    PazzleManager m_manager;
    bool m_active;
    bool m_closing;
    float buttonHideTime = -1;

    public void SetPause(bool active)
    {
        if (active == m_active)
            return;
        m_active = active;
        m_closing = !active;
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
        m_sound.PlaySe("PAUSE");
        Clock.Scale = 0;
    }

    public bool IsPause() => m_active;

    public void PushClose()
    {
        if (!m_active || kx_uo.IsFade())
            return;
        SetPause(false);
        m_sound.PlaySe("SE_CANCEL");
    }

    /// <summary>A closing window asks nothing more: the stage would go on behind the question.</summary>
    public void PushRetire()
    {
        if (m_active && !kx_uo.IsFade())
            OpenRetireDialog();
    }

    public void PushCharaStatus(int num) => kx_u.PRINT($"Push chara status {num}");

    public void Setup()
    {
        var drama = PazzleSkill.Instance.GetSlotData(PazzleSkill.SkillSlotNum.MAKING);
        LabelMaking.Text = OneLine(drama?.Name);
        LabelMakingInfo.Text = OneLine(drama?.Desc);
        LabelStageClear.Text = PazzleData.StageClear;
    }

    public void OpenRetireDialog()
    {
        bool texts = WebMasterData.Instance != null && WebMasterData.Instance.Master != null;
        CommonDialog.Instance.Open(new CommonDialog.Info(
            texts ? WebMasterData.Instance!.GetMessage(MessageId.AskGiveUp) : "リタイア",
            texts ? WebMasterData.Instance!.GetMessage(MessageId.GiveUpCost) : "パズルで得たプレゼントや\nコインは獲得できません。\nよろしいですか？",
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
        m_sound.StopBgm();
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
        UserPrefs.Instance.TakePuzzleResult(response);
        MoveSceneBack();
    }

    public void MoveSceneBack()
    {
        CommonDialog.Instance.Close();
        if (m_manager != null)
            m_manager.PushBack();
    }

    protected override void OnCreate()
    {
        m_sound = kx_uo.GetSound();
        m_manager = SceneObject.Find<PazzleManager>();
    }

    protected override void OnStart() =>
        pauseButtonHideTime = GameConfig.GetFloat("pause_limit_release_time", pauseButtonHideTime);

    protected override void OnFrame()
    {
        if (buttonHideTime <= 0 || kx_u.GetPause())
            return;
        buttonHideTime -= Clock.Delta;
        if (buttonHideTime <= 0)
            PauseButton.SetActive(true);
    }

    protected override void OnLateFrame()
    {
        if (!m_closing || AnimWindow.NormalizedTime < 1)
            return;
        m_closing = false;
        Root.SetActive(false);
        kx_u.SetPause(false);
        Clock.Scale = 1;
        buttonHideTime = pauseButtonHideTime;
        PauseButton.SetActive(buttonHideTime <= 0);
    }

    /// <summary>Whatever takes the player out of a halted stage, the next screen moves.</summary>
    protected override void OnEnd()
    {
        Clock.Scale = 1;
        kx_u.SetPause(false);
    }

    static string OneLine(string? text) => text?.Replace("\n", "") ?? "";
}

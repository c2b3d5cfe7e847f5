using net;

namespace Velmira;

/// <summary>
/// The screen before a stage, where the player selects a team and items. Its static fields are also used by the stage
/// and the result screen.
/// </summary>
public class PazzleEntrance : Component
{
    public enum Phase
    {
        Stage, Team, Game,
    }

    /// <summary>ID of the selected stage.</summary>
    public static string StoryId = "stg_01_0001";

    /// <summary>Whether the stage is part of a scenario. If so, the scenario continues after the stage.</summary>
    public static bool FromNovel;

    /// <summary>Label at which the scenario continues if the stage is cleared. Empty if the scenario ends.</summary>
    public static string PazzleClearScenario = "";

    /// <summary>Label at which the scenario continues if the stage is failed. Empty if the scenario ends.</summary>
    public static string PazzleNoClearScenario = "";

    /// <summary>The server's response to the start of the stage. Null when playing without a server.</summary>
    public static ResponseStoryPuzzleStart? ServerParam;

    public PazzleEntranceStage Stage;
    public PazzleEntranceTeam Team;
    public CharacterTeamRoot TeamRoot;

    /// <summary>Durations of the fade-out, the pause and the fade-in, in seconds.</summary>
    public float[] FadeTimeArray = [0.2f, 0.1f, 0.2f];

    /// <summary>Objects that keep their distance from the screen edge on screens wider than the design.</summary>
    public SceneObject[] AnchorObj = [];

    kx_SceneManager sceneManager;
    Phase currentPhase;
    Phase previousPhase;
    Phase nextPhase;
    bool isChangingPhase;
    bool isGameStarting;
    SceneObject? currentPanel;

    /// <summary>
    /// IDs of the items selected for this stage. Stored so that the puzzle and retried requests use the same ones.
    /// </summary>
    List<string> usedItemIds = [];

    /// <summary>Master data of the stage. Null when playing without a server.</summary>
    public MasterStage? StageData { get; set; }

    public PazzleEntranceSkillItem SkillItemMain { get; private set; }

    /// <summary>Whether taps are ignored because the panel is changing or the player is leaving.</summary>
    public bool IsBusy => isChangingPhase || NullScene.IsMoving;

    protected override void OnCreate()
    {
        sceneManager = SceneObject.Find<kx_SceneManager>();
        SkillItemMain = Get<PazzleEntranceSkillItem>();
        CharacterData.Instance.SetupCharaSpTexture(StoryId);

        var root = TeamRoot.Get<UiRoot>();
        if (Common.GetStretchRatio(root) < 1)
        {
            foreach (var anchor in AnchorObj)
                Common.BringAnchorPosY(root, anchor);
        }
    }

    protected override void OnStart()
    {
        currentPanel = Stage.Self;
        NullScene.SetSceneEndCallback(FinalizeScene);
        kx_uo.FadeIn();
    }

    protected override void OnEnd()
    {
        if (!isGameStarting)
            PazzleData.ResetMasterStage();
    }

    /// <summary>Called before the next scene loads.</summary>
    public void FinalizeScene()
    {
        TeamRoot.FinalizeScene();
        Stage.Release();
        Team.Release();
    }

    // Panels

    public void ChangePhaseNext() => ChangePhase(currentPhase + 1);

    public void ChangePhaseBack() => ChangePhase(previousPhase);

    public void ChangePhase(Phase ph)
    {
        // There is no scene manager if this scene was started on its own.
        bool canOpenStage = sceneManager != null;
        if (IsBusy || (ph == Phase.Game && !canOpenStage))
            return;

        nextPhase = ph;
        isChangingPhase = true;

        if (ph == Phase.Game)
            ShowNextPhase();
        else
            CommonSceneChangeFade.Instance.StartMove(
                in_time: FadeTimeArray[0], stop_time: FadeTimeArray[1], out_time: FadeTimeArray[2], ShowNextPhase);
    }

    /// <summary>Shows the panel of the next phase, or starts the stage.</summary>
    void ShowNextPhase()
    {
        isChangingPhase = false;
        if (nextPhase == currentPhase)
            return;

        if (nextPhase == Phase.Game)
        {
            bool isStarting = RequestGameStart();
            if (!isStarting)
                return;
        }
        else
        {
            currentPanel?.SetActive(false);
            currentPanel = nextPhase == Phase.Stage ? Stage.Self : Team.Self;
            currentPanel.SetActive(true);
        }

        previousPhase = currentPhase;
        currentPhase = nextPhase;
    }

    // Start conditions

    /// <summary>Returns false and shows a dialog if the stage's event has ended since the stage was selected.</summary>
    public static bool CheckEventRange(MasterStage? ms)
    {
        if (ms == null || GetClosedMessage(ms) is not { } message)
            return true;

        // Without master data, show a fixed text.
        var master = WebMasterData.Instance;
        CommonDialog.Info info = master.IsRecv
            ? new(master.GetMessage(message.Title), master.GetMessage(message.Body))
            : new("イベントエラー", "既に終了したイベントです。\nタイトルへ戻ります。");
        CommonDialog.Instance.Open(info, CloseEventRangeDialog);

        return false;
    }

    /// <summary>Returns the message to show if a stage is closed, or null if it is open.</summary>
    static (int Title, int Body)? GetClosedMessage(MasterStage stage)
    {
        if (HomeEvent.GetEventTimeRange(stage) is not (HomeEvent.TimeRangeT.NotEvent or HomeEvent.TimeRangeT.Open))
            return (MessageId.EventEnded, MessageId.EventEndedBody);
        if (HomeEvent.GetWeeklyQuest(stage) == HomeEvent.WeeklyQuestT.NoMatch)
            return (MessageId.QuestEnded, MessageId.QuestNotToday);
        if (HomeEvent.GetSubScenario(stage) == HomeEvent.SubScenarioT.Close)
            return (MessageId.SideStoryEnded, MessageId.SideStoryClosed);
        return null;
    }

    static void CloseEventRangeDialog(CommonDialog.ButtonId button)
    {
        NullScene.MoveNextRootScene("Title");
        CommonDialog.Instance.Close();
    }

    /// <summary>
    /// Returns false and shows a dialog if the card box is full, because the player can win cards in the stage. Always
    /// returns true for stages in a scenario.
    /// </summary>
    public static bool CheckCardLimit()
    {
        int boxSize = UserPrefs.Instance.User.CardBoxMax;
        bool isBoxFull = CharacterData.Instance.GetIdolCount() > boxSize || CharacterData.Instance.GetSynthesisCount() > boxSize;
        if (FromNovel || !isBoxFull)
            return true;

        string title = WebMasterData.Instance.GetMessage(MessageId.BoxFull);
        string body = WebMasterData.Instance.GetMessage(MessageId.BoxFullForStage);
        CommonDialog.Instance.Open(
            new(title, body, CommonDialog.ButtonId.GO_TEAM, CommonDialog.ButtonId.GO_SHOP) { FrameSize = new(600, 450) },
            CloseCardLimitDialog);

        return false;
    }

    static void CloseCardLimitDialog(CommonDialog.ButtonId button)
    {
        if (button == CommonDialog.ButtonId.GO_SHOP)
            NullScene.MoveNextRootScene("Shop");
        else if (button == CommonDialog.ButtonId.GO_TEAM)
            NullScene.MoveNextRootScene("CharaMenu");
        CommonDialog.Instance.Close();
    }

    // Starting the stage

    /// <summary>Starts the stage. If that isn't possible, shows the reason in a dialog and returns false.</summary>
    bool RequestGameStart()
    {
        if (Logined.Instance.IsLogined)
        {
            // Each check shows a dialog if it fails.
            if (!CheckEventRange(StageData) || !CheckCardLimit())
                return false;
        }

        foreach (var collider in Team.Self.GetAll<Collider>())
            collider.Enabled = false;

        usedItemIds = SkillItemMain.FinishSelection();
        TeamRoot.RequestTeamUpdate(check_mc: true, RequestPazzleStart);
        return true;
    }

    void RequestPazzleStart()
    {
        if (Logined.Instance.IsLogined)
            WebAPI.StoryPuzzleStart(ResponsePazzleStart, CharacterData.Instance.TeamSelectNum + 1, StoryId, usedItemIds);
        else
            MoveSceneGame(null);
    }

    void ResponsePazzleStart(ResponseStoryPuzzleStart response, int error)
    {
        if (error != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestPazzleStart);
            return;
        }

        UserPrefs.Instance.WebSetResourceInfo(response.resource);
        UserPrefs.Instance.WebModifyItemInfo(response.items);
        PazzleManager.StoryId = StoryId;
        MoveSceneGame(response);
    }

    /// <param name="response">Null when playing without a server.</param>
    void MoveSceneGame(ResponseStoryPuzzleStart? response)
    {
        ServerParam = response;
        SceneGame.GameId = response?.gameId ?? "";
        PazzleManager.SkillItem = usedItemIds;
        isGameStarting = true;

        Common.PlaySe("SE_OK");
        kx_uo.GetSound().Get<kx_SoundLoader>().Load(CharacterData.Instance.TeamSelectNum, PazzleData.GetVoiceCharaArray());

        bool isTutorial = PazzleData.TutorialNum >= 1;
        NullScene.MoveNextScene(isTutorial ? "TutorialPazzle" : "Game");
    }
}

using net;

namespace Velmira;

/// <summary>
/// The entrance of a stage: its sheet, then the team with the items, then the start. What it hands over outlives it: the
/// stage and its result read it.
/// </summary>
public class PazzleEntrance : Component
{
    public enum Phase
    {
        Stage, Team, Game,
    }

    /// <summary>The stage that was chosen.</summary>
    public static string StoryId = "stg_01_0001";

    /// <summary>The stage belongs to a scenario, which goes on after it.</summary>
    public static bool FromNovel;

    /// <summary>The scenario after a cleared stage, and after a failed one.</summary>
    public static string PazzleClearScenario = "", PazzleNoClearScenario = "";

    /// <summary>What the server promised at the start; null for a stage played without it.</summary>
    public static ResponseStoryPuzzleStart? ServerParam;

    public PazzleEntranceStage Stage;
    public PazzleEntranceTeam Team;
    public CharacterTeamRoot TeamRoot;

    /// <summary>Seconds in which the curtain comes, hangs and goes.</summary>
    public float[] FadeTimeArray = [0.2f, 0.1f, 0.2f];

    /// <summary>Moved on screens that are wider than the design.</summary>
    public SceneObject[] AnchorObj = [];

    kx_SceneManager sceneManager;
    Phase currentPhase;
    Phase previousPhase;
    Phase nextPhase;
    bool isChangingPhase;
    bool isGameStarting;
    SceneObject? currentPanel;

    /// <summary>The items of this start. A request that is sent again and the puzzle get the same ones.</summary>
    List<string> usedItemIds = [];

    /// <summary>The stage's rows of the master data; null where there is none.</summary>
    public MasterStage? StageData { get; set; }

    public PazzleEntranceSkillItem SkillItemMain { get; private set; }

    /// <summary>The panels change, or the player leaves: buttons are deaf.</summary>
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

    /// <summary>Runs before the next scene loads.</summary>
    public void FinalizeScene()
    {
        TeamRoot.FinalizeScene();
        Stage.Release();
        Team.Release();
    }

    // The panels

    public void ChangePhaseNext() => ChangePhase(currentPhase + 1);

    public void ChangePhaseBack() => ChangePhase(previousPhase);

    public void ChangePhase(Phase ph)
    {
        if (IsBusy || (sceneManager == null && ph == Phase.Game))
            return;
        nextPhase = ph;
        isChangingPhase = true;
        if (ph == Phase.Game)
            ShowNextPhase();
        else
            CommonSceneChangeFade.Instance.StartMove(FadeTimeArray[0], FadeTimeArray[1], FadeTimeArray[2], ShowNextPhase);
    }

    /// <summary>Changes the panels, behind the curtain.</summary>
    void ShowNextPhase()
    {
        isChangingPhase = false;
        if (nextPhase == currentPhase || (nextPhase == Phase.Game && !RequestGameStart()))
            return;
        if (nextPhase != Phase.Game)
        {
            currentPanel?.SetActive(false);
            currentPanel = nextPhase == Phase.Stage ? Stage.Self : Team.Self;
            currentPanel.SetActive(true);
        }
        (previousPhase, currentPhase) = (currentPhase, nextPhase);
    }

    // What keeps the stage from starting

    /// <summary>A stage that was chosen in time may be over by now.</summary>
    public static bool CheckEventRange(MasterStage? ms)
    {
        if (ms == null)
            return true;
        int title, body;
        if (HomeEvent.GetEventTimeRange(ms) is not (HomeEvent.TimeRangeT.NotEvent or HomeEvent.TimeRangeT.Open))
            (title, body) = (MessageId.EventEnded, MessageId.EventEndedBody);
        else if (HomeEvent.GetWeeklyQuest(ms) == HomeEvent.WeeklyQuestT.NoMatch)
            (title, body) = (MessageId.QuestEnded, MessageId.QuestNotToday);
        else if (HomeEvent.GetSubScenario(ms) == HomeEvent.SubScenarioT.Close)
            (title, body) = (MessageId.SideStoryEnded, MessageId.SideStoryClosed);
        else
            return true;
        var master = WebMasterData.Instance;
        CommonDialog.Instance.Open(
            master.IsRecv
                ? new(master.GetMessage(title), master.GetMessage(body))
                : new("イベントエラー", "既に終了したイベントです。\nタイトルへ戻ります。"),
            CloseEventRangeDialog);
        return false;
    }

    static void CloseEventRangeDialog(CommonDialog.ButtonId button)
    {
        NullScene.MoveNextRootScene("Title");
        CommonDialog.Instance.Close();
    }

    /// <summary>The stage may bring cards. A scenario goes on all the same.</summary>
    public static bool CheckCardLimit()
    {
        int box = UserPrefs.Instance.User.CardBoxMax;
        if (FromNovel || (CharacterData.Instance.GetIdolCount() <= box && CharacterData.Instance.GetSynthesisCount() <= box))
            return true;
        var master = WebMasterData.Instance;
        CommonDialog.Instance.Open(
            new(master.GetMessage(MessageId.BoxFull), master.GetMessage(MessageId.BoxFullForStage), CommonDialog.ButtonId.GO_TEAM, CommonDialog.ButtonId.GO_SHOP)
            {
                FrameSize = new(600, 450),
            },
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

    // The start

    /// <summary>False when the stage cannot be played now; the player has been told why.</summary>
    bool RequestGameStart()
    {
        if (Logined.Instance.IsLogined && !(CheckEventRange(StageData) && CheckCardLimit()))
            return false;
        foreach (var collider in Team.Self.GetAll<Collider>())
            collider.Enabled = false;
        usedItemIds = SkillItemMain.FinishSelection();
        TeamRoot.RequestTeamUpdate(true, RequestPazzleStart);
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

    /// <param name="response">The server's answer; null for a play without it.</param>
    void MoveSceneGame(ResponseStoryPuzzleStart? response)
    {
        ServerParam = response;
        SceneGame.GameId = response?.gameId ?? "";
        PazzleManager.SkillItem = usedItemIds;
        isGameStarting = true;
        Common.PlaySe("SE_OK");
        kx_uo.GetSound().Get<kx_SoundLoader>().Load(CharacterData.Instance.TeamSelectNum, PazzleData.GetVoiceCharaArray());
        NullScene.MoveNextScene(PazzleData.TutorialNum < 1 ? "Game" : "TutorialPazzle");
    }
}

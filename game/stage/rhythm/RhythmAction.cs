namespace Velmira;

/// <summary>
/// Starts the parts of the song at the right time. Shows the score, the combo and the glow behind the idols.
/// </summary>
public class RhythmAction : Component
{
    /// <summary>An action that starts at a certain time in the song.</summary>
    public class DataT
    {
        /// <summary>Time in the song, in frames of 1/60 second.</summary>
        public int Frame;

        public string Action = "";

        /// <summary>The arguments of the action.</summary>
        public string[] Contents = new string[3];

        /// <summary><see cref="Frame"/> in seconds.</summary>
        public float FrameTime => Frame * A_FRAME_TIME;
    }

    public const float A_FRAME_TIME = Clock.FrameLength;

    /// <summary>The only scene whose notes and animations are loaded.</summary>
    const RhythmPart.SceneT LoadedScene = RhythmPart.SceneT.FINAL;

    const string SetupSceneAction = "SETUP_SCENE", SetupIntroAction = "SETUP_INTRO";

    public UiRoot UiRoot;
    public Label ScoreText, CombText;
    public SceneObject AutoButton;

    /// <summary>Objects that keep their distance from the screen edge.</summary>
    public SceneObject[] AnchorObj = [];

    /// <summary>Whether combos are shown and earn extra points.</summary>
    public bool CombEnable;

    public bool BloomEnable;

    /// <summary>Percentage of notes that must be hit perfectly for the maximum glow.</summary>
    public int BloomButtonPar = 80;

    /// <summary>Maximum alpha of the glow. A value above 1 makes it fully opaque after fewer perfect hits.</summary>
    public float BloomIntensityMax = 1.2f;

    /// <summary>The glow behind the idols.</summary>
    public Widget Bloom;

    /// <summary>All actions of the song, sorted by time.</summary>
    public readonly List<DataT> Datas = [];

    /// <summary>Whether the song is playing and there are actions left.</summary>
    public bool ActionExec;

    /// <summary>Index of the next action.</summary>
    public int ActionIdx;

    public SceneObject CombObj;
    public bool AutoEnable;

    int perfectHits;
    int shownScore, shownCombo;
    RhythmMain main;
    RhythmSound sound;
    RhythmEffect effects;
    RhythmCharaAnim charaAnim;
    RhythmPart rhythmPart;

    protected override void OnCreate()
    {
        var mainObject = SceneObject.Find("RhythmMain");
        main = mainObject.Get<RhythmMain>();
        sound = mainObject.Get<RhythmSound>();
        effects = mainObject.Get<RhythmEffect>();
        charaAnim = mainObject.Get<RhythmCharaAnim>();
        rhythmPart = Get<RhythmPart>();

        foreach (var element in AnchorObj)
            Common.BringAnchorPosY(UiRoot, element);
    }

    public void Init(int music_no, RhythmPart.LuckyStarT[] lucky_stars)
    {
        ReadActionData(music_no);
        float start = GetSceneStartTime(LoadedScene);

        // Initialize the notes first, because they define the tempo for the effects and idols.
        rhythmPart.Init();
        rhythmPart.InitScene(music_no, LoadedScene, lucky_stars[(int)LoadedScene], start);

        effects.Init();
        effects.InitFix(music_no, LoadedScene);
        effects.InitScene(music_no, LoadedScene, start);

        charaAnim.Init();
        charaAnim.InitIntro(music_no, LoadedScene, GetIntroStartTime(LoadedScene));
        charaAnim.InitScene(music_no, LoadedScene, start);

        ScoreText.Text = CombText.Text = "0";
        CombObj = CombText.Self.Parent;
        CombObj.SetActive(false);

        Bloom.Self.SetActive(BloomEnable);
        Bloom.Alpha = 0;
        perfectHits = 0;
    }

    public void StartRhythmAction()
    {
        ActionExec = true;
        ActionIdx = 0;
    }

    public void UpdateSub(float delta_time)
    {
        RunDueActions();
        rhythmPart.ExecRhythmPart(delta_time);
        effects.UpdateSub(delta_time);
        charaAnim.UpdateSub();

        ShowNumber(ScoreText, rhythmPart.GetScore(), ref shownScore);

        if (CombEnable && CombObj != null)
        {
            ShowNumber(CombText, rhythmPart.GetComb(), ref shownCombo);
            bool hasComboBonus = rhythmPart.CombBonus.Length > 0 && rhythmPart.GetComb() >= rhythmPart.CombBonus[0].Cnt;
            CombObj.SetActive(hasComboBonus);
        }
    }

    /// <summary>Returns whether the song has notes that can be hit.</summary>
    public bool HasNotes() => rhythmPart.HasNotes(LoadedScene);

    public int GetScore() => rhythmPart.GetScore();

    /// <summary>Returns whether every note was hit.</summary>
    public bool IsPerfect() => rhythmPart.FinishBonusPerfect;

    /// <summary>Ends the song. The remaining notes count as missed.</summary>
    public void EndSong() => rhythmPart.IsSongOver = true;

    /// <summary>Returns whether the notes and the finish bonus are over. Also true before the song starts.</summary>
    public bool IsFinishRhythmAction() => !rhythmPart.ExecRhythm;

    public void PressScreen() => rhythmPart.PressScreen();

    /// <summary>Increases the glow after a perfect hit.</summary>
    /// <param name="button_max_cnt">Number of notes in the song.</param>
    public void BloomUpIntensity(int button_max_cnt)
    {
        perfectHits++;
        int requiredHits = button_max_cnt * BloomButtonPar / 100;
        float progress = requiredHits == 0 ? 1 : Math.Min((float)perfectHits / requiredHits, 1);
        Bloom.Alpha = BloomIntensityMax * progress;
    }

    public void OnClickAuto()
    {
        AutoEnable = !AutoEnable;
        rhythmPart.AutoEnable = AutoEnable;
        float shade = AutoEnable ? 1 : 0.5f;
        AutoButton.Get<Sprite>().Color = new Color(shade, shade, shade);
        Common.SetColorUIButton(AutoButton.Get<Button>(), shade, shade, shade, 1);
    }

    /// <summary>Returns the start time of a scene in seconds, or 0 if the action data doesn't contain it.</summary>
    public float GetSceneStartTime(RhythmPart.SceneT scene) => GetStartTime(SetupSceneAction, scene);

    public float GetIntroStartTime(RhythmPart.SceneT scene) => GetStartTime(SetupIntroAction, scene);

    float GetStartTime(string action, RhythmPart.SceneT scene) =>
        Datas.Find(row => row.Action == action && row.Contents[0] == scene.ToString())?.FrameTime ?? 0;

    void ReadActionData(int music_no)
    {
        Datas.Clear();
        string name = $"action_data{music_no:00}";
        if (RhythmChart.Open(music_no, name) is not { } reader)
            return;

        while (reader.NextLine())
        {
            Datas.Add(new DataT
            {
                Frame = reader.GetItemInt(),
                Action = reader.GetItemString(),
                Contents = [reader.GetItemString(), reader.GetItemString(), reader.GetItemString()],
            });
        }

        kx_u.PRINT($"{name} cnt={Datas.Count}");
    }

    void RunDueActions()
    {
        if (!ActionExec)
            return;

        float time = sound.GetPlayTimeBgm(0);
        for (; ActionIdx < Datas.Count && time >= Datas[ActionIdx].FrameTime; ActionIdx++)
            RunAction(Datas[ActionIdx]);
        ActionExec = ActionIdx < Datas.Count;
    }

    void RunAction(DataT action)
    {
        bool hasScene = Enum.TryParse(action.Contents[0], out RhythmPart.SceneT scene) && scene < RhythmPart.SceneT.MAX;
        bool isSceneSkipped = main.SceneFinalOnly && scene != RhythmPart.SceneT.FINAL;

        if (action.Action == SetupIntroAction)
        {
            charaAnim.StartIntroPart(LoadedScene);
        }
        else if (action.Action == SetupSceneAction && hasScene && !isSceneSkipped)
        {
            // Without SceneFinalOnly, this can be a scene other than LoadedScene. It has no notes, effects or dance
            // steps, so let the idols use the steps of LoadedScene.
            rhythmPart.StartRhythmPart(scene);
            effects.StartRhythmPart(scene);
            charaAnim.StartRhythmPart(LoadedScene);
        }
        else
        {
            return;
        }

        kx_u.PRINT($"{action.Frame}:{action.Action} {action.Contents[0]}");
    }

    static void ShowNumber(Label label, int value, ref int shown)
    {
        if (value != shown)
            label.Text = $"{value:N0}";
        shown = value;
    }
}

namespace Velmira;

/// <summary>Conducts the rhythm part: starts notes, effects and idols when the song reaches their time, and shows the score.</summary>
public class RhythmAction : Component
{
    /// <summary>One row of the action data.</summary>
    public class DataT
    {
        /// <summary>In 1/60 second of the song.</summary>
        public int Frame;

        public string Action = "";
        public string[] Contents = new string[3];

        public float FrameTime => Frame * A_FRAME_TIME;
    }

    public const float A_FRAME_TIME = 1 / 60f;

    const string SetupScene = "SETUP_SCENE", SetupIntro = "SETUP_INTRO";

    public UiRoot UiRoot;
    public Label ScoreText, CombText;
    public SceneObject AutoButton;

    /// <summary>What keeps its distance from the edge of a taller screen.</summary>
    public SceneObject[] AnchorObj = [];

    /// <summary>Hits in a row earn more and are shown.</summary>
    public bool CombEnable;

    public bool BloomEnable;

    /// <summary>Percent of the notes that must be hit well until the glow is at its brightest.</summary>
    public int BloomButtonPar = 80;

    /// <summary>How strong the glow is then.</summary>
    public float BloomIntensityMax = 1.2f;

    /// <summary>The glow behind the idols. Its alpha is its strength.</summary>
    public Widget Bloom;

    public readonly List<DataT> Datas = [];
    public bool ActionExec;
    public int ActionIdx;
    public SceneObject CombObj;
    public bool AutoEnable;

    int bloomUpCnt;
    int shownScore, shownComb;
    RhythmMain main;
    RhythmSound sound;
    RhythmEffect effect;
    RhythmCharaAnim idols;
    RhythmPart part;

    protected override void OnCreate()
    {
        var stage = SceneObject.Find("RhythmMain");
        main = stage.Get<RhythmMain>();
        sound = stage.Get<RhythmSound>();
        effect = stage.Get<RhythmEffect>();
        idols = stage.Get<RhythmCharaAnim>();
        part = Get<RhythmPart>();
        foreach (var element in AnchorObj)
            Common.BringAnchorPosY(UiRoot, element);
    }

    public void Init(int music_no, RhythmPart.LuckyStarT[] lucky_stars)
    {
        const RhythmPart.SceneT Scene = RhythmPart.SceneT.FINAL;
        ReadActionData(music_no);
        float start = GetSceneStartTime(Scene);
        // First, because the others sit on the same rows and take the time of a row from it.
        part.Init();
        part.InitScene(music_no, Scene, lucky_stars[(int)Scene], start);
        effect.Init();
        effect.InitFix(music_no, Scene);
        effect.InitScene(music_no, Scene, start);
        idols.Init();
        idols.InitIntro(music_no, Scene, GetIntroStartTime(Scene));
        idols.InitScene(music_no, Scene, start);
        ScoreText.Text = CombText.Text = "0";
        CombObj = CombText.Self.Parent;
        CombObj.SetActive(false);
        Bloom.Self.SetActive(BloomEnable);
        Bloom.Alpha = 0;
        bloomUpCnt = 0;
    }

    public void StartRhythmAction() => (ActionExec, ActionIdx) = (true, 0);

    public void UpdateSub(float delta_time)
    {
        PerformDueRows();
        part.ExecRhythmPart(delta_time);
        effect.UpdateSub(delta_time);
        idols.UpdateSub();
        ShowNumber(ScoreText, part.GetScore(), ref shownScore);
        if (CombEnable && CombObj != null)
        {
            ShowNumber(CombText, part.GetComb(), ref shownComb);
            CombObj.SetActive(part.CombBonus.Length > 0 && part.GetComb() >= part.CombBonus[0].Cnt);
        }
    }

    /// <summary>Whether the song has notes that can be hit.</summary>
    public bool HasNotes() => part.HasNotes(RhythmPart.SceneT.FINAL);

    public int GetScore() => part.GetScore();

    /// <summary>Every note was hit.</summary>
    public bool IsPerfect() => part.FinishBonusPerfect;

    /// <summary>The song is over: notes that are left can no longer be hit.</summary>
    public void EndSong() => part.SongOver = true;

    /// <summary>No notes run any more, or not yet.</summary>
    public bool IsFinishRhythmAction() => !part.ExecRhythm;

    public void PressScreen() => part.PressScreen();

    /// <summary>A note was hit well: the hall glows a little more.</summary>
    public void BloomUpIntensity(int button_max_cnt)
    {
        bloomUpCnt++;
        int enough = button_max_cnt * BloomButtonPar / 100;
        Bloom.Alpha = BloomIntensityMax * (enough == 0 ? 1 : Math.Min((float)bloomUpCnt / enough, 1));
    }

    public void OnClickAuto()
    {
        AutoEnable = part.AutoEnable = !AutoEnable;
        float shade = AutoEnable ? 1 : 0.5f;
        AutoButton.Get<Sprite>().Color = new Color(shade, shade, shade);
        Common.SetColorUIButton(AutoButton.Get<Button>(), shade, shade, shade, 1);
    }

    /// <summary>The second of the song at which a scene starts; 0 when nothing tells it.</summary>
    public float GetSceneStartTime(RhythmPart.SceneT scene) => GetStartTime(SetupScene, scene);

    public float GetIntroStartTime(RhythmPart.SceneT scene) => GetStartTime(SetupIntro, scene);

    float GetStartTime(string what, RhythmPart.SceneT scene) =>
        Datas.Find(row => row.Action == what && row.Contents[0] == scene.ToString())?.FrameTime ?? 0;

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

    void PerformDueRows()
    {
        if (!ActionExec)
            return;
        float time = sound.GetPlayTimeBgm(0);
        for (; ActionIdx < Datas.Count && time >= Datas[ActionIdx].FrameTime; ActionIdx++)
            Perform(Datas[ActionIdx]);
        ActionExec = ActionIdx < Datas.Count;
    }

    void Perform(DataT row)
    {
        if (row.Action == SetupScene && Enum.TryParse(row.Contents[0], out RhythmPart.SceneT scene) && scene < RhythmPart.SceneT.MAX)
        {
            if (main.SceneFinalOnly && scene != RhythmPart.SceneT.FINAL)
                return;
            part.StartRhythmPart(scene);
            effect.StartRhythmPart(scene);
            idols.StartRhythmPart(RhythmPart.SceneT.FINAL);
        }
        else if (row.Action == SetupIntro)
        {
            idols.StartIntroPart(RhythmPart.SceneT.FINAL);
        }
        else
        {
            return;
        }
        kx_u.PRINT($"{row.Frame}:{row.Action} {row.Contents[0]}");
    }

    static void ShowNumber(Label label, int value, ref int shown)
    {
        if (value != shown)
            label.Text = $"{value:N0}";
        shown = value;
    }
}

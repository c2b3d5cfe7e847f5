using System.Numerics;

namespace Velmira;

/// <summary>Lets the three idols dance: each key moves, grows or turns one of them from where she is, or changes who stands in front.</summary>
public class RhythmCharaAnim : Component
{
    public class AnimeT
    {
        /// <summary>Added to where she stands; no move without a time.</summary>
        public Vector3 Pos;
        public float PosTime;

        public Vector3 Scale = Vector3.One;
        public float ScaleTime;

        /// <summary>Added to how she is turned.</summary>
        public Vector3 Rot;
        public float RotTime;

        /// <summary>1 to 3, the last one in front; others change nothing.</summary>
        public int Depth;

        /// <summary>The second of the song.</summary>
        public float ExecTime;
    }

    public class ObjTweenT
    {
        public SceneObject Obj;
        public Picture Texture;
        public TweenPosition Pos;
        public TweenScale Scale;
        public TweenAngles Rot;

        /// <summary>The seconds of the song at which her last move and turn are over.</summary>
        public float PosEndTime, RotEndTime;
    }

    const int IdolCount = 3;
    const int EffectFieldCount = 12;

    /// <summary>Two keys in a row meet, though their times are not exact.</summary>
    const float Tolerance = 0.001f;

    public SceneObject[] Charas = [];
    public ObjTweenT[] ObjTween = [];

    /// <summary>By scene and idol.</summary>
    public readonly List<AnimeT>[][] Animes = [[[], [], []], [[], [], []], [[], [], []]];

    public readonly List<AnimeT>[] IntroAnimes = [[], [], []];

    /// <summary>How many keys each idol has danced.</summary>
    public readonly int[] AnimeExecIdx = new int[IdolCount], IntroAnimeExecIdx = new int[IdolCount];

    public RhythmPart.SceneT NowScene = RhythmPart.SceneT.MAX;
    public bool ExecRhythm, ExecIntro;

    RhythmSound sound;
    RhythmPart rhythmPart;

    protected override void OnCreate()
    {
        sound = Get<RhythmSound>();
        rhythmPart = SceneObject.Find("RhythmAction").Get<RhythmPart>();
    }

    public void Init()
    {
        foreach (var keys in Animes.SelectMany(static scene => scene).Concat(IntroAnimes))
            keys.Clear();
        ObjTween = Array.ConvertAll(Charas, static idol => new ObjTweenT
        {
            Obj = idol,
            Texture = idol.Get<Picture>(),
            Pos = idol.Get<TweenPosition>(),
            Scale = idol.Get<TweenScale>(),
            Rot = idol.Get<TweenAngles>(),
        });
        foreach (var idol in ObjTween)
            (idol.Pos.To, idol.Rot.To) = (idol.Obj.Position, idol.Obj.Angles);
    }

    /// <summary>To be called, like <see cref="InitScene"/>, once the notes are read: their rows place the keys.</summary>
    public void InitIntro(int music_no, RhythmPart.SceneT scene, float start_time) =>
        ReadKeys(music_no, RhythmChart.Name(scene, music_no, RhythmChart.Intro), 0, IntroAnimes, row => start_time + (row * rhythmPart.BeatParMeasureTime));

    public void InitScene(int music_no, RhythmPart.SceneT scene, float start_time) =>
        ReadKeys(music_no, RhythmChart.Name(scene, music_no, RhythmChart.Sequence), RhythmChart.NoteFieldCount + EffectFieldCount, Animes[(int)scene],
            row => rhythmPart.GetRowTime(start_time, row));

    public void StartRhythmPart(RhythmPart.SceneT scene) => (NowScene, ExecRhythm) = (scene, true);

    public void StartIntroPart(RhythmPart.SceneT scene) => ExecIntro = true;

    public void UpdateSub()
    {
        float time = sound.GetPlayTimeBgm(0);
        if (ExecRhythm)
            RunDueKeys(Animes[(int)NowScene], AnimeExecIdx, time);
        if (ExecIntro)
            RunDueKeys(IntroAnimes, IntroAnimeExecIdx, time);
    }

    public void StartTween(int chara_no, AnimeT anime)
    {
        var idol = ObjTween[chara_no];
        if (anime.PosTime != 0)
        {
            // A move that is over counts in full, even if its last frames were left out: else she would leave her place for good.
            idol.Pos.From = anime.ExecTime > idol.PosEndTime - Tolerance ? idol.Pos.To : idol.Obj.Position;
            idol.Pos.To = idol.Pos.From + anime.Pos;
            idol.Pos.Duration = anime.PosTime;
            idol.PosEndTime = anime.ExecTime + anime.PosTime;
            idol.Pos.Restart();
        }
        if (anime.ScaleTime != 0)
        {
            (idol.Scale.From, idol.Scale.To, idol.Scale.Duration) = (idol.Obj.Scale, anime.Scale, anime.ScaleTime);
            idol.Scale.Restart();
        }
        if (anime.RotTime != 0)
        {
            idol.Rot.From = anime.ExecTime > idol.RotEndTime - Tolerance ? idol.Rot.To : idol.Obj.Angles;
            idol.Rot.To = idol.Rot.From + anime.Rot;
            idol.Rot.Duration = anime.RotTime;
            idol.RotEndTime = anime.ExecTime + anime.RotTime;
            idol.Rot.Restart();
        }
        if (anime.Depth is >= 1 and <= IdolCount)
            idol.Texture.Depth = anime.Depth - 1;
    }

    void ReadKeys(int musicNo, string name, int skippedFields, List<AnimeT>[] keys, Func<int, float> getRowTime)
    {
        if (RhythmChart.Open(musicNo, name) is not { } reader)
            return;
        RhythmChart.ReadHeader(reader);
        for (int row = 0; reader.NextLine(); row++)
        {
            RhythmChart.SkipFields(reader, RhythmChart.LabelFieldCount + skippedFields);
            for (int idol = 0; idol < IdolCount; idol++)
            {
                var key = ReadKey(reader);
                key.ExecTime = getRowTime(row);
                if (key.PosTime != 0 || key.ScaleTime != 0 || key.RotTime != 0 || key.Depth != 0)
                    keys[idol].Add(key);
            }
        }
    }

    AnimeT ReadKey(CsvReader reader)
    {
        var key = new AnimeT
        {
            Pos = new Vector3(reader.GetItemFloat(), reader.GetItemFloat(), 0),
            PosTime = reader.GetItemInt() * rhythmPart.BeatParMeasureTime,
        };
        float scale = reader.GetItemFloat();
        key.Scale = new Vector3(scale, scale, scale);
        key.ScaleTime = reader.GetItemInt() * rhythmPart.BeatParMeasureTime;
        key.Rot = new Vector3(0, 0, reader.GetItemFloat());
        key.RotTime = reader.GetItemInt() * rhythmPart.BeatParMeasureTime;
        key.Depth = reader.GetItemInt();
        return key;
    }

    void RunDueKeys(List<AnimeT>[] keys, int[] nextKeys, float time)
    {
        for (int idol = 0; idol < IdolCount; idol++)
        {
            for (; nextKeys[idol] < keys[idol].Count && time >= keys[idol][nextKeys[idol]].ExecTime; nextKeys[idol]++)
                StartTween(idol, keys[idol][nextKeys[idol]]);
        }
    }
}

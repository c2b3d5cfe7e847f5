using System.Numerics;

namespace Velmira;

/// <summary>Animates the three idols. Each keyframe can move, scale and rotate an idol, and change her depth.</summary>
public class RhythmCharaAnim : Component
{
    /// <summary>An idol's keyframe. A duration of 0 leaves the position, scale or rotation unchanged.</summary>
    public class AnimeT
    {
        /// <summary>Relative to the current position.</summary>
        public Vector3 Pos;
        public float PosTime;

        public Vector3 Scale = Vector3.One;
        public float ScaleTime;

        /// <summary>Relative to the current rotation.</summary>
        public Vector3 Rot;
        public float RotTime;

        /// <summary>Drawing order, from 1 (back) to 3 (front). Other values leave it unchanged.</summary>
        public int Depth;

        /// <summary>Time in the song at which the changes start, in seconds.</summary>
        public float ExecTime;
    }

    public class ObjTweenT
    {
        public SceneObject Obj;
        public Picture Texture;
        public TweenPosition Pos;
        public TweenScale Scale;
        public TweenAngles Rot;

        /// <summary>The times in the song at which the last move and rotation end, in seconds.</summary>
        public float PosEndTime, RotEndTime;
    }

    const int IdolCount = 3;
    const int EffectFieldCount = 12;

    /// <summary>Tolerance for rounding errors between consecutive keyframes, in seconds.</summary>
    const float Tolerance = 0.001f;

    public SceneObject[] Charas = [];
    public ObjTweenT[] ObjTween = [];

    /// <summary>Indexed by scene and idol.</summary>
    public readonly List<AnimeT>[][] Animes = [[[], [], []], [[], [], []], [[], [], []]];

    public readonly List<AnimeT>[] IntroAnimes = [[], [], []];

    /// <summary>Index of the next keyframe of each idol.</summary>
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
        foreach (var keyframes in Animes.SelectMany(static scene => scene).Concat(IntroAnimes))
            keyframes.Clear();

        ObjTween = Array.ConvertAll(Charas, static idol => new ObjTweenT
        {
            Obj = idol,
            Texture = idol.Get<Picture>(),
            Pos = idol.Get<TweenPosition>(),
            Scale = idol.Get<TweenScale>(),
            Rot = idol.Get<TweenAngles>(),
        });

        foreach (var idol in ObjTween)
        {
            idol.Pos.To = idol.Obj.Position;
            idol.Rot.To = idol.Obj.Angles;
        }
    }

    /// <summary>
    /// Reads the keyframes of the intro. The notes must be read first, because they define the tempo.
    /// </summary>
    public void InitIntro(int music_no, RhythmPart.SceneT scene, float start_time)
    {
        string name = RhythmChart.Name(scene, music_no, RhythmChart.Intro);
        ReadKeyframes(music_no, name, skippedFields: 0, IntroAnimes, row => start_time + (row * rhythmPart.BeatParMeasureTime));
    }

    public void InitScene(int music_no, RhythmPart.SceneT scene, float start_time)
    {
        string name = RhythmChart.Name(scene, music_no, RhythmChart.Sequence);
        int skippedFields = RhythmChart.NoteFieldCount + EffectFieldCount;
        ReadKeyframes(music_no, name, skippedFields, Animes[(int)scene], row => rhythmPart.GetRowTime(start_time, row));
    }

    public void StartRhythmPart(RhythmPart.SceneT scene)
    {
        NowScene = scene;
        ExecRhythm = true;
    }

    public void StartIntroPart(RhythmPart.SceneT scene) => ExecIntro = true;

    public void UpdateSub()
    {
        float time = sound.GetPlayTimeBgm(0);
        if (ExecRhythm)
            RunDueKeyframes(Animes[(int)NowScene], AnimeExecIdx, time);
        if (ExecIntro)
            RunDueKeyframes(IntroAnimes, IntroAnimeExecIdx, time);
    }

    public void StartTween(int chara_no, AnimeT anime)
    {
        var idol = ObjTween[chara_no];
        if (anime.PosTime != 0)
            StartMove(idol, anime);
        if (anime.ScaleTime != 0)
            StartScaling(idol, anime);
        if (anime.RotTime != 0)
            StartRotation(idol, anime);
        if (anime.Depth is >= 1 and <= IdolCount)
            idol.Texture.Depth = anime.Depth - 1;
    }

    static void StartMove(ObjTweenT idol, AnimeT keyframe)
    {
        // If the last move is over, start at its target instead of the current position. Skipped frames may have cut
        // the move short, and these errors would add up.
        bool isLastMoveOver = keyframe.ExecTime > idol.PosEndTime - Tolerance;
        idol.Pos.From = isLastMoveOver ? idol.Pos.To : idol.Obj.Position;
        idol.Pos.To = idol.Pos.From + keyframe.Pos;
        idol.Pos.Duration = keyframe.PosTime;
        idol.PosEndTime = keyframe.ExecTime + keyframe.PosTime;
        idol.Pos.Restart();
    }

    static void StartScaling(ObjTweenT idol, AnimeT keyframe)
    {
        idol.Scale.From = idol.Obj.Scale;
        idol.Scale.To = keyframe.Scale;
        idol.Scale.Duration = keyframe.ScaleTime;
        idol.Scale.Restart();
    }

    /// <summary>Starts a rotation in the same way as <see cref="StartMove"/>.</summary>
    static void StartRotation(ObjTweenT idol, AnimeT keyframe)
    {
        bool isLastRotationOver = keyframe.ExecTime > idol.RotEndTime - Tolerance;
        idol.Rot.From = isLastRotationOver ? idol.Rot.To : idol.Obj.Angles;
        idol.Rot.To = idol.Rot.From + keyframe.Rot;
        idol.Rot.Duration = keyframe.RotTime;
        idol.RotEndTime = keyframe.ExecTime + keyframe.RotTime;
        idol.Rot.Restart();
    }

    void ReadKeyframes(int musicNo, string name, int skippedFields, List<AnimeT>[] keyframes, Func<int, float> getRowTime)
    {
        if (RhythmChart.Open(musicNo, name) is not { } reader)
            return;

        RhythmChart.ReadHeader(reader);
        for (int row = 0; reader.NextLine(); row++)
        {
            RhythmChart.SkipFields(reader, RhythmChart.LabelFieldCount + skippedFields);
            for (int idol = 0; idol < IdolCount; idol++)
            {
                var keyframe = ReadKeyframe(reader);
                keyframe.ExecTime = getRowTime(row);

                bool hasChanges = keyframe.PosTime != 0 || keyframe.ScaleTime != 0 || keyframe.RotTime != 0 || keyframe.Depth != 0;
                if (hasChanges)
                    keyframes[idol].Add(keyframe);
            }
        }
    }

    AnimeT ReadKeyframe(CsvReader reader)
    {
        var keyframe = new AnimeT
        {
            Pos = new Vector3(reader.GetItemFloat(), reader.GetItemFloat(), 0),
            PosTime = reader.GetItemInt() * rhythmPart.BeatParMeasureTime,
        };

        float scale = reader.GetItemFloat();
        keyframe.Scale = new Vector3(scale, scale, scale);
        keyframe.ScaleTime = reader.GetItemInt() * rhythmPart.BeatParMeasureTime;

        keyframe.Rot = new Vector3(0, 0, reader.GetItemFloat());
        keyframe.RotTime = reader.GetItemInt() * rhythmPart.BeatParMeasureTime;
        keyframe.Depth = reader.GetItemInt();
        return keyframe;
    }

    void RunDueKeyframes(List<AnimeT>[] keyframes, int[] nextIndexes, float time)
    {
        for (int idol = 0; idol < IdolCount; idol++)
        {
            var idolKeyframes = keyframes[idol];
            int next = nextIndexes[idol];
            for (; next < idolKeyframes.Count && time >= idolKeyframes[next].ExecTime; next++)
                StartTween(idol, idolKeyframes[next]);
            nextIndexes[idol] = next;
        }
    }
}

using System.Numerics;

namespace Velmira;

/// <summary>The visual effects around the idols.</summary>
public class RhythmEffect : Component
{
    public class EffectT
    {
        public string Id = "";
        public Vector3 Pos;
        public float Scale = 1;

        /// <summary>Drawing order, from 1 (back) to 3 (front).</summary>
        public int Depth = 1;

        /// <summary>Time in the song at which the effect starts, in seconds.</summary>
        public float DspTime;

        /// <summary>Whether the effect has started.</summary>
        public bool Disped;

        public SceneObject Obj;
        public RhythmEffectBase Base;
    }

    const string Folder = "Rhythm/2D/";
    const int EffectsPerRow = 2;

    /// <summary>All effects that a chart can use.</summary>
    static readonly HashSet<string> EffectIds =
    [
        "pne_003_1", "pne_003_2", "pne_003_3", "pne_003_5", "pne_003_6", "pne_018",
        "pve_002_1", "pve_002_2", "pve_002_3", "pve_002_4", "pve_002_5", "pve_002_6",
    ];

    /// <summary>Parents of the effects, from back to front.</summary>
    public SceneObject[] Layers2D = [];

    /// <summary>Effects by scene: those that are always visible, and those that start during the song.</summary>
    public readonly List<EffectT>[] EffectsFix = [[], [], []], Effects = [[], [], []];
    public RhythmPart.SceneT NowScene = RhythmPart.SceneT.MAX;
    public bool ExecRhythm;

    RhythmSound sound;
    RhythmPart rhythmPart;

    protected override void OnCreate()
    {
        sound = Get<RhythmSound>();
        rhythmPart = SceneObject.Find("RhythmAction").Get<RhythmPart>();
    }

    public void Init()
    {
        foreach (var list in EffectsFix.Concat(Effects))
            list.Clear();
    }

    public void InitFix(int music_no, RhythmPart.SceneT scene)
    {
        if (RhythmChart.Open(music_no, RhythmChart.Name(scene, music_no, RhythmChart.FixedEffects)) is not { } reader)
            return;

        while (reader.NextLine())
        {
            if (reader.GetItemString() != "")
                EffectsFix[(int)scene].Add(ReadEffect(reader));
        }

        foreach (var effect in EffectsFix[(int)scene])
            Create(effect, visible: true);
    }

    /// <summary>
    /// Reads the effects that start during the song. The notes must be read first, because they define the tempo.
    /// </summary>
    public void InitScene(int music_no, RhythmPart.SceneT scene, float start_time)
    {
        if (RhythmChart.Open(music_no, RhythmChart.Name(scene, music_no, RhythmChart.Sequence)) is not { } reader)
            return;

        RhythmChart.ReadHeader(reader);
        for (int row = 0; reader.NextLine(); row++)
        {
            RhythmChart.SkipFields(reader, RhythmChart.LabelFieldCount + RhythmChart.NoteFieldCount);
            for (int slot = 0; slot < EffectsPerRow; slot++)
            {
                var effect = ReadEffect(reader);
                effect.DspTime = rhythmPart.GetRowTime(start_time, row);
                if (effect.Id != "")
                    Effects[(int)scene].Add(effect);
            }
        }

        foreach (var effect in Effects[(int)scene])
            Create(effect, visible: false);
    }

    public void StartRhythmPart(RhythmPart.SceneT scene)
    {
        NowScene = scene;
        ExecRhythm = true;
    }

    public void UpdateSub(float delta_time)
    {
        if (!ExecRhythm)
            return;

        float time = sound.GetPlayTimeBgm(0);
        foreach (var effect in Effects[(int)NowScene])
        {
            if (effect.Obj == null)
                continue;

            if (!effect.Disped && time >= effect.DspTime)
                Start(effect);
            if (effect.Disped && effect.Base != null)
                effect.Base.UpdateMove(delta_time);
        }
    }

    static EffectT ReadEffect(CsvReader reader) => new()
    {
        Id = reader.GetItemString(),
        Pos = new Vector3(reader.GetItemFloat(), reader.GetItemFloat(), reader.GetItemFloat()),
        Scale = reader.GetItemFloat(),
        Depth = reader.GetItemInt(),
    };

    void Create(EffectT effect, bool visible)
    {
        if (!EffectIds.Contains(effect.Id))
            return;

        var template = Resources.Load<SceneObject>(Folder + effect.Id);
        if (template == null)
            return;

        effect.Obj = template.Clone();
        effect.Obj.SetParent(Layers2D[Math.Clamp(effect.Depth, 1, Layers2D.Length) - 1]);
        effect.Obj.Position = effect.Pos;
        effect.Obj.Scale = new Vector3(effect.Scale, effect.Scale, effect.Scale);

        effect.Base = effect.Obj.Get<RhythmEffectBase>();
        if (effect.Base != null)
            effect.Base.Create(effect.Id);
        effect.Obj.SetActive(visible);
    }

    static void Start(EffectT effect)
    {
        effect.Disped = true;
        effect.Obj.SetActive(true);
        if (effect.Base != null)
            effect.Base.StartMove();
    }
}

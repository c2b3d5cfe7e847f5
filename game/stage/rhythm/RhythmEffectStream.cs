using System.Numerics;

namespace Velmira;

/// <summary>Many small things that are let go one after the other and come back again and again.</summary>
public abstract class RhythmEffectStream : RhythmEffectBase
{
    protected class GrainT
    {
        public SceneObject Obj;
        public bool Active;

        /// <summary>Units and degrees per second.</summary>
        public Vector3 AddPos, AddRot;
    }

    public int Count;

    /// <summary>Seconds from one to the next; there is never more than one in a frame.</summary>
    public float PutGapTime;

    readonly List<GrainT> grains = [];
    bool moveStarted;
    float movedTime;
    int putIdx;

    public override void Create(string effect_id)
    {
        var template = Self.Child(0);
        for (int i = 1; i < Count; i++)
            template.Clone().SetParent(Self);
        foreach (var obj in Self.Children)
        {
            var grain = new GrainT { Obj = obj };
            Prepare(grain, effect_id);
            obj.SetActive(false);
            grains.Add(grain);
        }
    }

    public override void StartMove() => moveStarted = true;

    public override void UpdateMove(float delta_time)
    {
        if (moveStarted)
            LetGo(delta_time);
        foreach (var grain in grains)
        {
            if (grain.Active)
                Move(grain, delta_time);
        }
    }

    protected abstract void Prepare(GrainT grain, string effect_id);

    protected abstract void Move(GrainT grain, float delta_time);

    void LetGo(float delta_time)
    {
        movedTime += delta_time;
        if (movedTime < PutGapTime)
            return;
        movedTime -= PutGapTime;
        grains[putIdx].Active = true;
        grains[putIdx].Obj.SetActive(true);
        putIdx++;
        moveStarted = putIdx < grains.Count;
    }
}

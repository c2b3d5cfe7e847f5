using System.Numerics;

namespace Velmira;

/// <summary>Bubbles that rise or spring up from one place.</summary>
public class RhythmEffectBubble : RhythmEffectStream
{
    /// <summary>Its bubbles drift the other way.</summary>
    const string Mirrored = "pne_003_5";

    /// <summary>Least and greatest value.</summary>
    public float[] ScaleRange = [0, 0], MoveXRange = [0, 0], MoveYRange = [0, 0];

    /// <summary>Added to the upward speed in a second.</summary>
    public float Gravity = 1;

    /// <summary>A bubble whose upward speed has fallen to this begins anew.</summary>
    public float HideYSpeed = -400;

    string effectId = "";

    public RhythmEffectBubble() => (Count, PutGapTime) = (30, 0.18f);

    protected override void Prepare(GrainT grain, string effect_id)
    {
        effectId = effect_id;
        InitParamObj(grain);
    }

    protected override void Move(GrainT grain, float delta_time)
    {
        grain.AddPos.Y += Gravity * delta_time;
        if (grain.AddPos.Y > HideYSpeed)
            grain.Obj.Position += grain.AddPos * delta_time;
        else
            InitParamObj(grain);
    }

    void InitParamObj(GrainT grain)
    {
        grain.Obj.Position = Vector3.Zero;
        grain.Obj.Angles = new Vector3(0, 0, Rng.Range(0, 360));
        float scale = Between(ScaleRange);
        grain.Obj.Scale = new Vector3(scale, scale, scale);
        float side = effectId == Mirrored ? -1 : 1;
        grain.AddPos = new Vector3(side * Between(MoveXRange), Between(MoveYRange), 0);
    }
}

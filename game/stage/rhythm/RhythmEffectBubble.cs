using System.Numerics;

namespace Velmira;

/// <summary>Bubbles that rise from a single point.</summary>
public class RhythmEffectBubble : RhythmEffectParticles
{
    /// <summary>The effect whose bubbles drift in the opposite direction.</summary>
    const string MirroredEffectId = "pne_003_5";

    /// <summary>Minimum and maximum of the scale and the initial speed.</summary>
    public float[] ScaleRange = [0, 0], MoveXRange = [0, 0], MoveYRange = [0, 0];

    /// <summary>Vertical acceleration. Negative values pull the bubbles down.</summary>
    public float Gravity = 1;

    /// <summary>A bubble restarts when its vertical speed drops to this value.</summary>
    public float HideYSpeed = -400;

    string effectId = "";

    public RhythmEffectBubble()
    {
        Count = 30;
        PutGapTime = 0.18f;
    }

    protected override void InitParticle(Particle particle, string effect_id)
    {
        effectId = effect_id;
        Launch(particle);
    }

    protected override void MoveParticle(Particle particle, float delta_time)
    {
        particle.AddPos.Y += Gravity * delta_time;
        var velocity = particle.AddPos;
        bool isStillVisible = velocity.Y > HideYSpeed;
        if (isStillVisible)
            particle.Obj.Position += velocity * delta_time;
        else
            Launch(particle);
    }

    void Launch(Particle particle)
    {
        particle.Obj.Position = Vector3.Zero;
        particle.Obj.Angles = new Vector3(0, 0, Rng.Range(0, 360));
        float scale = RandomInRange(ScaleRange);
        particle.Obj.Scale = new Vector3(scale, scale, scale);

        float direction = effectId == MirroredEffectId ? -1 : 1;
        particle.AddPos = new Vector3(direction * RandomInRange(MoveXRange), RandomInRange(MoveYRange), 0);
    }
}

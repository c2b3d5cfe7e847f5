using System.Numerics;

namespace Velmira;

/// <summary>Confetti that falls across the whole screen. At the bottom, it starts again from the top.</summary>
public class RhythmEffectPaper : RhythmEffectParticles
{
    static readonly string[] spriteNames = ["Kami_Fubuki01", "Kami_Fubuki02"];

    /// <summary>Width of the area, and half its height. Its center is at the origin.</summary>
    public float[] InitPos = [0, 0];

    /// <summary>Minimum and maximum speed, in units and degrees per second.</summary>
    public float[] MoveYSpeed = [0, 0], RotateZSpeed = [0, 0];

    public Color PaperColor = new(1, 1, 1);

    public RhythmEffectPaper() => Count = 100;

    protected override void InitParticle(Particle particle, string effect_id)
    {
        int width = (int)InitPos[0];
        particle.Obj.Position = new Vector3(Rng.Range(0, width) - (width / 2), InitPos[1], 0);
        particle.Obj.Angles = new Vector3(Rng.Range(0, 90) - 45, Rng.Range(0, 90) - 45, Rng.Range(0, 360));
        particle.Obj.Scale = Vector3.One;
        var sprite = particle.Obj.Get<Sprite>();
        sprite.Color = PaperColor;
        sprite.SpriteName = spriteNames[Rng.Range(0, spriteNames.Length)];
        particle.AddPos = new Vector3(0, RandomInRange(MoveYSpeed), 0);
        particle.AddRot = new Vector3(0, 0, RandomInRange(RotateZSpeed));
    }

    protected override void MoveParticle(Particle particle, float delta_time)
    {
        var position = particle.Obj.Position + (particle.AddPos * delta_time);
        if (position.Y < -InitPos[1])
            position.Y += 2 * InitPos[1];
        particle.Obj.Position = position;
        particle.Obj.Angles += particle.AddRot * delta_time;
    }
}

using System.Numerics;

namespace Velmira;

/// <summary>Confetti that falls across the whole screen. At the bottom, it starts again from the top.</summary>
public class RhythmEffectPaper : RhythmEffectParticles
{
    static readonly string[] SpriteNames = ["Kami_Fubuki01", "Kami_Fubuki02"];

    /// <summary>Width and half the height of the area, which is centered on the origin.</summary>
    public float[] InitPos = [0, 0];

    /// <summary>Minimum and maximum speed, in units per second and degrees per second.</summary>
    public float[] MoveYSpeed = [0, 0], RotateZSpeed = [0, 0];

    public Color PaperColor = new(1, 1, 1);

    public RhythmEffectPaper() => Count = 100;

    protected override void InitParticle(Particle particle, string effect_id)
    {
        const int MaxTilt = 45;
        int width = (int)InitPos[0];
        float topY = InitPos[1];
        particle.Obj.Position = new Vector3(Rng.Range(0, width) - (width / 2), topY, 0);

        int tiltX = Rng.Range(0, 2 * MaxTilt) - MaxTilt;
        int tiltY = Rng.Range(0, 2 * MaxTilt) - MaxTilt;
        particle.Obj.Angles = new Vector3(tiltX, tiltY, Rng.Range(0, 360));
        particle.Obj.Scale = Vector3.One;

        var sprite = particle.Obj.Get<Sprite>();
        sprite.Color = PaperColor;
        sprite.SpriteName = SpriteNames[Rng.Range(0, SpriteNames.Length)];

        particle.AddPos = new Vector3(0, RandomInRange(MoveYSpeed), 0);
        particle.AddRot = new Vector3(0, 0, RandomInRange(RotateZSpeed));
    }

    protected override void MoveParticle(Particle particle, float delta_time)
    {
        float topY = InitPos[1], bottomY = -topY;
        var position = particle.Obj.Position + (particle.AddPos * delta_time);
        if (position.Y < bottomY)
            position.Y += topY - bottomY;
        particle.Obj.Position = position;
        particle.Obj.Angles += particle.AddRot * delta_time;
    }
}

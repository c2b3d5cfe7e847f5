using System.Numerics;

namespace Velmira;

/// <summary>Confetti that falls over the whole width and comes back at the top.</summary>
public class RhythmEffectPaper : RhythmEffectStream
{
    static readonly string[] shapes = ["Kami_Fubuki01", "Kami_Fubuki02"];

    /// <summary>Width and height of the strip in which it begins to fall.</summary>
    public float[] InitPos = [0, 0];

    /// <summary>Least and greatest speed in a second.</summary>
    public float[] MoveYSpeed = [0, 0], RotateZSpeed = [0, 0];

    public Color PaperColor = new(1, 1, 1);

    public RhythmEffectPaper() => Count = 100;

    protected override void Prepare(GrainT grain, string effect_id)
    {
        int width = (int)InitPos[0];
        grain.Obj.Position = new Vector3(Rng.Range(0, width) - (width / 2), InitPos[1], 0);
        grain.Obj.Angles = new Vector3(Rng.Range(0, 90) - 45, Rng.Range(0, 90) - 45, Rng.Range(0, 360));
        grain.Obj.Scale = Vector3.One;
        var sprite = grain.Obj.Get<Sprite>();
        sprite.Color = PaperColor;
        sprite.SpriteName = shapes[Rng.Range(0, shapes.Length)];
        grain.AddPos = new Vector3(0, Between(MoveYSpeed), 0);
        grain.AddRot = new Vector3(0, 0, Between(RotateZSpeed));
    }

    protected override void Move(GrainT grain, float delta_time)
    {
        var place = grain.Obj.Position + (grain.AddPos * delta_time);
        if (place.Y < -InitPos[1])
            place.Y += 2 * InitPos[1];
        grain.Obj.Position = place;
        grain.Obj.Angles += grain.AddRot * delta_time;
    }
}

namespace Velmira;

/// <summary>Base class for the animation of an effect.</summary>
public abstract class RhythmEffectBase : Component
{
    /// <summary>Creates all objects that the effect needs.</summary>
    public virtual void Create(string effect_id)
    {
    }

    public virtual void StartMove()
    {
    }

    public virtual void UpdateMove(float delta_time)
    {
    }

    protected static float RandomInRange(float[] range) => float.Lerp(range[0], range[1], Rng.Value());
}

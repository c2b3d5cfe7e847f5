namespace Velmira;

/// <summary>How a background effect moves once the song has reached it.</summary>
public abstract class RhythmEffectBase : Component
{
    /// <summary>Makes everything that the effect will need.</summary>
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

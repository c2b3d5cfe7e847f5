namespace Velmira;

/// <summary>An effect that repeats the tweens of its object.</summary>
public class RhythmEffectNote : RhythmEffectBase
{
    /// <summary>Interval between two repetitions, in seconds.</summary>
    public float RepeatTime = 1.1f;

    Tween[] tweens = [];
    bool isPlaying;
    float elapsedTime;

    public override void Create(string effect_id)
    {
        tweens = Self.GetAll<Tween>(includeHidden: true);
        foreach (var tween in tweens)
            tween.Enabled = false;
        Self.SetActive(false);
    }

    public override void StartMove()
    {
        isPlaying = true;
        // Start the tweens in the next update.
        elapsedTime = RepeatTime + 1;
    }

    public override void UpdateMove(float delta_time)
    {
        if (!isPlaying)
            return;

        elapsedTime += delta_time;
        if (elapsedTime <= RepeatTime)
            return;

        elapsedTime = 0;
        Self.SetActive(true);
        foreach (var tween in tweens)
            tween.Restart();
    }
}

namespace Velmira;

/// <summary>Repeats the tweens of its object.</summary>
public class RhythmEffectNote : RhythmEffectBase
{
    public float RepeatTime = 1.1f;

    Tween[] tweens = [];
    bool isPlaying;
    float elapsedTime;

    public override void Create(string effect_id)
    {
        tweens = Self.GetAll<Tween>(includeHidden: true);
        Array.ForEach(tweens, static tween => tween.Enabled = false);
        Self.SetActive(false);
    }

    public override void StartMove()
    {
        isPlaying = true;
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
        Array.ForEach(tweens, static tween => tween.Restart());
    }
}

namespace Velmira;

/// <summary>Plays the tweens of its template again and again.</summary>
public class RhythmEffectNote : RhythmEffectBase
{
    public float RepeatTime = 1.1f;

    Tween[] tweens = [];
    bool moveExec;
    float movedTime;

    public override void Create(string effect_id)
    {
        tweens = Self.GetAll<Tween>(hidden: true);
        Array.ForEach(tweens, static tween => tween.Enabled = false);
        Self.SetActive(false);
    }

    public override void StartMove()
    {
        moveExec = true;
        movedTime = RepeatTime + 1;
    }

    public override void UpdateMove(float delta_time)
    {
        if (!moveExec)
            return;
        movedTime += delta_time;
        if (movedTime <= RepeatTime)
            return;
        movedTime = 0;
        Self.SetActive(true);
        Array.ForEach(tweens, static tween => tween.Restart());
    }
}

namespace Velmira;

/// <summary>Alternates between a card's idol skill and its stage drama in the same area.</summary>
public class SkillTextSwitcher(TweenAlpha skill, TweenAlpha drama)
{
    const float CHANGE_TIME = 4;

    float elapsedTime;
    bool isDramaShown;

    /// <summary>Shows the idol skill again and restarts the timer.</summary>
    public void Restart()
    {
        elapsedTime = 0;
        isDramaShown = false;
        skill.Enabled = drama.Enabled = false;
        skill.Value = 1;
        drama.Value = 0;
    }

    public void Update()
    {
        elapsedTime += Clock.Delta;
        if (elapsedTime < CHANGE_TIME - kx_ManageFps.TimeTolerance)
            return;

        elapsedTime = 0;
        isDramaShown = !isDramaShown;
        var (previous, next) = isDramaShown ? (skill, drama) : (drama, skill);
        Fade(previous, delay: 0, from: 1, to: 0);
        Fade(next, delay: previous.Duration, from: 0, to: 1);
    }

    static void Fade(TweenAlpha tween, float delay, float from, float to)
    {
        tween.Delay = delay;
        tween.From = from;
        tween.To = to;
        tween.Restart();
    }
}

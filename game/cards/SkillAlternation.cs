namespace Velmira;

/// <summary>Lets the texts of the idol skill and of the stage drama take turns in one place.</summary>
public class SkillAlternation(TweenAlpha skill, TweenAlpha making)
{
    const float CHANGE_TIME = 4;

    float changeCount;
    bool makingShown;

    /// <summary>Begins with the idol skill.</summary>
    public void Reset()
    {
        changeCount = 0;
        makingShown = false;
        skill.Enabled = making.Enabled = false;
        skill.Value = 1;
        making.Value = 0;
    }

    public void Update()
    {
        changeCount += Clock.Delta;
        if (changeCount < CHANGE_TIME - kx_ManageFps.TimeTolerance)
            return;
        changeCount = 0;
        makingShown = !makingShown;
        Fade(makingShown ? skill : making, 0, 1, 0);
        Fade(makingShown ? making : skill, (makingShown ? skill : making).Duration, 0, 1);
    }

    static void Fade(TweenAlpha tween, float delay, float from, float to)
    {
        (tween.Delay, tween.From, tween.To) = (delay, from, to);
        tween.Restart();
    }
}

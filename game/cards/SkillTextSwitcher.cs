namespace Velmira;

/// <summary>Lets the texts of the idol skill and of the stage drama take turns in one place.</summary>
public class SkillTextSwitcher(TweenAlpha skill, TweenAlpha making)
{
    const float CHANGE_TIME = 4;

    float elapsedTime;
    bool isMakingShown;

    /// <summary>Begins with the idol skill.</summary>
    public void Reset()
    {
        elapsedTime = 0;
        isMakingShown = false;
        skill.Enabled = making.Enabled = false;
        skill.Value = 1;
        making.Value = 0;
    }

    public void Update()
    {
        elapsedTime += Clock.Delta;
        if (elapsedTime < CHANGE_TIME - kx_ManageFps.TimeTolerance)
            return;
        elapsedTime = 0;
        isMakingShown = !isMakingShown;
        Fade(isMakingShown ? skill : making, 0, 1, 0);
        Fade(isMakingShown ? making : skill, (isMakingShown ? skill : making).Duration, 0, 1);
    }

    static void Fade(TweenAlpha tween, float delay, float from, float to)
    {
        (tween.Delay, tween.From, tween.To) = (delay, from, to);
        tween.Restart();
    }
}

namespace Velmira;

/// <summary>Lets the idols dance to the music by a table of beats, and fly up when the rhythm part follows.</summary>
public class PazzleMusicAnim : Component
{
    public const int TARGET_COUNT = 3;

    /// <summary>Each may carry tweens of place, size and angle.</summary>
    public Picture[] TexTargetArray = [];

    /// <summary>Seconds in which the idols leave.</summary>
    public float OutCharaDuration = 0.5f;

    /// <summary>Seconds from there to the rhythm part.</summary>
    public float OutCharaWaitTime = 1;

    public void Setup(int music)
    {
    }

    public void Play()
    {
    }

    public void Stop()
    {
    }

    /// <summary>The idols leave for the rhythm part.</summary>
    public void PlayCharaOut()
    {
    }

    public void StartTween(int num, Picture uit, PazzleMusicAnimData anim)
    {
    }
}

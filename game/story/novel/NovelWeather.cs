using System.Numerics;

namespace Velmira;

/// <summary>Rain or snow: drops that fall over the whole screen and begin again above it.</summary>
public class NovelWeather : Component
{
    /// <summary>Spreads any number of places evenly.</summary>
    const float GoldenRatio = 0.618034f;

    /// <summary>Each move draws the whole screen anew; that many frames are one for the eye.</summary>
    const int FramesPerUpdate = 2;

    /// <summary>The largest and brightest drop; the others are copies of it.</summary>
    public Sprite Drop;

    public int Count;

    /// <summary>Units a second.</summary>
    public float Speed;

    /// <summary>What the smallest drop has of the largest.</summary>
    public float LeastSize = 0.5f;

    /// <summary>What is heard of it, and how loud; null for silent weather.</summary>
    public AudioSource? Sound;
    public NovelConfig Volumes;

    float elapsed;

    /// <summary>The way of a drop, with room for it above and below the screen.</summary>
    float FallHeight => Screen.Height + 2 * Drop.Height;

    protected override void OnCreate()
    {
        var random = new Random(Count);
        while (Self.ChildCount < Count)
            Drop.Self.Clone().SetParent(Self);
        for (int i = 0; i < Count; i++)
        {
            var drop = Self.Child(i);
            drop.Position = new Vector3(Screen.Width * ((i + random.NextSingle()) / Count - 0.5f), FallHeight * (i * GoldenRatio % 1 - 0.5f), 0);
            drop.Scale = Vector3.One * float.Lerp(LeastSize, 1, random.NextSingle());
            drop.Get<Sprite>().Alpha *= float.Lerp(LeastSize, 1, random.NextSingle());
        }
    }

    protected override void OnFrame()
    {
        if (Sound != null)
        {
            Sound.Volume = Volumes.AmbienceVolume * Get<Panel>().Alpha;
            if (!Sound.IsPlaying)
                Sound.Play();
        }
        elapsed += Clock.Delta;
        if (Clock.Frame % FramesPerUpdate != 0)
            return;
        for (int i = 0; i < Count; i++)
        {
            var position = Self.Child(i).Position;
            position.Y -= elapsed * Speed;
            Self.Child(i).Position = position.Y < -FallHeight / 2 ? position with { Y = position.Y + FallHeight } : position;
        }
        elapsed = 0;
    }
}

using System.Numerics;

namespace Velmira;

/// <summary>Rain or snow on the whole screen.</summary>
public class NovelWeather : Component
{
    /// <summary>Spreads the drops evenly, because its multiples have evenly distributed fractional parts.</summary>
    const float GoldenRatio = 0.618034f;

    /// <summary>
    /// The drops only move every second frame, because each update redraws the whole screen. The difference isn't
    /// visible.
    /// </summary>
    const int FramesPerUpdate = 2;

    /// <summary>The largest and brightest drop. All other drops are cloned from it.</summary>
    public Sprite Drop;

    /// <summary>Number of drops.</summary>
    public int Count;

    /// <summary>Falling speed, in units per second.</summary>
    public float Speed;

    /// <summary>Minimum size and brightness of the drops, relative to <see cref="Drop"/>.</summary>
    public float LeastSize = 0.5f;

    /// <summary>Looping sound, or null for silent weather.</summary>
    public AudioSource? Sound;
    public NovelConfig Volumes;

    float elapsed;

    /// <summary>Height of the screen plus a margin above and below.</summary>
    float FallHeight => Screen.Height + 2 * Drop.Height;

    protected override void OnCreate()
    {
        // Use a fixed seed, so that the drops always look the same.
        var random = new Random(Seed: Count);
        while (Self.ChildCount < Count)
            Drop.Self.Clone().SetParent(Self);

        for (int i = 0; i < Count; i++)
        {
            var drop = Self.Child(i);

            // Positions range from -0.5 to 0.5, because the origin is in the middle of the screen.
            float x = (i + random.NextSingle()) / Count - 0.5f;
            float y = i * GoldenRatio % 1 - 0.5f;
            drop.Position = new Vector3(Screen.Width * x, FallHeight * y, 0);

            drop.Scale = Vector3.One * float.Lerp(LeastSize, 1, random.NextSingle());
            drop.Get<Sprite>().Alpha *= float.Lerp(LeastSize, 1, random.NextSingle());
        }
    }

    protected override void OnFrame()
    {
        if (Sound != null)
            UpdateSound(Sound);

        elapsed += Clock.Delta;
        if (Clock.Frame % FramesPerUpdate != 0)
            return;

        MoveDrops(elapsed * Speed);
        elapsed = 0;
    }

    void UpdateSound(AudioSource sound)
    {
        sound.Volume = Volumes.AmbienceVolume * Get<Panel>().Alpha;
        if (!sound.IsPlaying)
            sound.Play();
    }

    /// <summary>Moves all drops down. Those that leave the screen reappear at the top.</summary>
    void MoveDrops(float distance)
    {
        for (int i = 0; i < Count; i++)
        {
            var position = Self.Child(i).Position;
            position.Y -= distance;
            if (position.Y < -FallHeight / 2)
                position.Y += FallHeight;
            Self.Child(i).Position = position;
        }
    }
}

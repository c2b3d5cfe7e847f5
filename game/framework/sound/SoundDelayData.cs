namespace Velmira;

/// <summary>A place for one sound effect that is to come later.</summary>
public class SoundDelayData
{
    /// <summary>Row of the effect table; −1 while the place is free.</summary>
    public int id = -1;

    /// <summary>Frames of 1/60 second left.</summary>
    public float frame;

    public bool Set(int set_id, float set_frame)
    {
        if (id >= 0)
            return false;
        id = set_id;
        frame = set_frame;
        return true;
    }

    public void Clear() => id = -1;
}

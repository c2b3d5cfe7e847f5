namespace Velmira;

/// <summary>A slot for a delayed sound effect.</summary>
public class SoundDelayData
{
    /// <summary>Index in the sound effect table. −1 if the slot is free.</summary>
    public int id = -1;

    /// <summary>Remaining delay in frames of 1/60 second.</summary>
    public float frame;

    /// <summary>Returns false if the slot is already in use.</summary>
    public bool Set(int set_id, float set_frame)
    {
        bool isInUse = id >= 0;
        if (isInUse)
            return false;

        id = set_id;
        frame = set_frame;
        return true;
    }

    public void Clear() => id = -1;
}

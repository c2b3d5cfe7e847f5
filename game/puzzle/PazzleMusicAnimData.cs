using System.Numerics;

namespace Velmira;

/// <summary>One step of an idol's dance. Motions with a duration of 0 are skipped.</summary>
public class PazzleMusicAnimData
{
    /// <summary>Target position, relative to the current position.</summary>
    public Vector3 Pos;

    public float PosTime;

    /// <summary>Target scale, not relative to the current scale.</summary>
    public Vector3 Scale;

    public float ScaleTime;

    /// <summary>Target angles, relative to the current angles.</summary>
    public Vector3 Rot;

    public float RotTime;

    /// <summary>Start time, in seconds since the music began.</summary>
    public float ExecTime;
}

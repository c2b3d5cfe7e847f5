using System.Numerics;

namespace Velmira;

/// <summary>One step of an idol's dance. A time of 0 leaves that motion out.</summary>
public class PazzleMusicAnimData
{
    /// <summary>Added to the place.</summary>
    public Vector3 Pos;

    public float PosTime;

    /// <summary>The size to reach.</summary>
    public Vector3 Scale;

    public float ScaleTime;

    /// <summary>Added to the angles.</summary>
    public Vector3 Rot;

    public float RotTime;

    /// <summary>When it begins, in seconds of play.</summary>
    public float ExecTime;
}

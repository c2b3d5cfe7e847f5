using System.Numerics;

namespace Velmira;

/// <summary>Detects pinching with two fingers or with the right mouse button.</summary>
public class kx_SystemInputPinch : kx_SystemInput
{
    /// <summary>
    /// Factor that converts the squared distance between the mouse and the lower left corner into a simulated finger
    /// distance.
    /// </summary>
    const float MousePinchFactor = 0.05f;

    public bool MouseRightDragEnable = true;

    /// <summary>Minimum change in the distance between the fingers that counts as a pinch, in pixels.</summary>
    public float REACTION_DISTANCE = 300;

    /// <summary>Distance between the fingers at the start of the pinch. 0 if there is no pinch.</summary>
    float m_distance;
    float m_pinch_val;
    bool m_pinch_in, m_pinch_out;

    protected override void OnFrame()
    {
        if (CheckPause())
            return;

        m_pinch_in = m_pinch_out = false;
        CheckTouch();

        float distance = GetFingerDistance();
        bool isPinching = distance != 0 && m_distance != 0;
        if (!isPinching)
        {
            m_distance = distance;
            return;
        }

        // "In" and "out" refer to the zoom: moving the fingers toward each other zooms out.
        float decrease = m_distance - distance;
        m_pinch_out = decrease >= REACTION_DISTANCE;
        m_pinch_in = decrease <= -REACTION_DISTANCE;
        if (m_pinch_out || m_pinch_in)
        {
            m_pinch_val = decrease;
            RestartPinch();
        }
    }

    /// <summary>Whether the fingers moved apart, which zooms in.</summary>
    public bool IsPinchIn() => m_pinch_in;

    /// <summary>Whether the fingers moved toward each other, which zooms out.</summary>
    public bool IsPinchOut() => m_pinch_out;

    public float GetPinchValue() => m_pinch_val;

    public override void Reset()
    {
        base.Reset();
        m_distance = 0;
        m_pinch_in = m_pinch_out = false;
    }

    protected override string? GetDebugText()
    {
        if (!m_pinch_in && !m_pinch_out)
            return null;
        return $"Pinch {(m_pinch_in ? "IN" : "OUT")} : {m_pinch_val}";
    }

    /// <summary>
    /// Returns the distance between two fingers, or a simulated distance if the mouse is used. 0 if there is no pinch.
    /// </summary>
    float GetFingerDistance()
    {
        var touches = Input.Touches;
        if (touches.Length >= 2)
            return Vector2.Distance(touches[0].Position, touches[1].Position);

        bool isMousePinch = MouseRightDragEnable && Input.IsHeld(Key.MouseRight);
        if (!isMousePinch)
            return 0;

        // Squared, so that short mouse movements are enough for a pinch.
        float squaredDistanceFromCorner = Input.MousePosition.LengthSquared();
        return squaredDistanceFromCorner * MousePinchFactor;
    }

    /// <summary>Starts a new pinch from the next frame's finger distance.</summary>
    void RestartPinch() => m_distance = 0;
}

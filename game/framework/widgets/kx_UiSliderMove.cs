using System.Numerics;

namespace Velmira;

/// <summary>
/// Scrolls a list and its slider when the player drags up or down. After a flick, the list keeps moving for a while (a
/// throw), unless the player touches it. Needs a <see cref="kx_SystemInputFlick"/> and a
/// <see cref="kx_MoveAttenuation"/> on the slider's object.
/// </summary>
public class kx_UiSliderMove : Component
{
    /// <summary>The content of the list. Scrolling moves this object.</summary>
    public SceneObject Target;

    /// <summary>Object that is only shown if the list needs to scroll.</summary>
    public SceneObject RootObject;

    public bool TouchMoveEnable = true;

    /// <summary>The drag area, as fractions of the screen size. Touches to the left of it count, too.</summary>
    public Rect TouchMoveRect = new(0.2f, 0.15f, 0.6f, 0.7f);
    public float TouchMoveSpeed = 2;

    public float DefaultSliderValue;

    /// <summary>Number of visible entries and total number of entries.</summary>
    public int ShowCount = 6, ListCount = 12;

    /// <summary>Height or width of one entry, depending on the slider's direction.</summary>
    public int ObjectSize = 150;

    /// <summary>Additional length of the list, for example for margins.</summary>
    public float PaddingSize;

    public bool ThrowFlick;

    /// <summary>Distance that the list moves after a flick, as a percentage of the flick's length.</summary>
    public float ThrowPower = 100;

    /// <summary>Extra scroll distance for fast flicks. 0 disables it.</summary>
    public float ThrowAccelRate;
    public int ThrowFrame = 30;

    /// <summary>Label that displays the most recent throw for debugging.</summary>
    public Label LabelDebug;

    /// <summary>
    /// Makes strong throws last longer. Number of extra frames = this * <see cref="ThrowFrame"/> * distance /
    /// <see cref="ThrowPower"/>.
    /// </summary>
    const float ExtraThrowDuration = 0.1f;

    const float MaxThrowAcceleration = 10;

    Slider m_slider;
    kx_SystemPad m_pad;
    kx_SystemInputFlick m_flick;
    kx_MoveAttenuation m_atten;

    /// <summary>Change in the slider value for a drag across the whole screen.</summary>
    float m_base_speed = 1;
    float m_move_value, m_max_size;

    /// <summary>The previous drag position. Zero if the list isn't being dragged.</summary>
    Vector2 m_touch_pos;
    Vector3 m_default_pos;
    bool m_throw_flag;

    /// <summary>Direction in which the list moves when the slider value increases.</summary>
    Vector2 ScrollDirection => m_slider.From switch
    {
        Side.Left => Vector2.UnitX,
        Side.Right => -Vector2.UnitX,
        Side.Bottom => Vector2.UnitY,
        _ => -Vector2.UnitY,
    };

    protected override void OnCreate()
    {
        m_slider = Get<Slider>();
        m_pad = kx_uo.GetPad();
        m_flick = Get<kx_SystemInputFlick>();
        m_atten = Get<kx_MoveAttenuation>();

        if (Target != null)
            m_default_pos = Target.Position;
    }

    protected override void OnStart()
    {
        if (ListCount > 0)
            ChangeListCount(ListCount);
    }

    protected override void OnFrame()
    {
        if (RootObject.Active && TouchMoveEnable)
            UpdateTouchMove();
    }

    protected override void OnLateFrame()
    {
        if (RootObject.Active && TouchMoveEnable)
            UpdateThrow();
    }

    public void ChangeListCount(int count)
    {
        ListCount = count;
        int hiddenCount = count - ShowCount;
        RootObject.SetActive(hiddenCount > 0);
        if (LabelDebug != null)
            LabelDebug.Self.SetActive(hiddenCount > 0);

        m_max_size = hiddenCount > 0 ? PaddingSize + ObjectSize * hiddenCount : 0;
        m_base_speed = TouchMoveSpeed * ShowCount / Math.Max(hiddenCount, 1);

        m_slider.Value = DefaultSliderValue;
        StopThrow();
        MoveTarget();
    }

    void UpdateTouchMove()
    {
        bool isHeld = m_pad.CheckPress(kx_SystemPad.PAD_TOUCH) && !IsFlicked();
        if (isHeld && m_throw_flag)
        {
            InterruptThrow();
            return;
        }

        var pos = m_pad.GetTouchPos();
        if (!isHeld || !IsInTouchRect(pos))
        {
            m_touch_pos = Vector2.Zero;
            return;
        }

        bool isDragging = m_touch_pos != Vector2.Zero;
        if (isDragging)
        {
            m_slider.Value += (pos.Y - m_touch_pos.Y) / Screen.Height * m_base_speed;
            UpdateSlideValue();
        }

        m_touch_pos = pos;
    }

    /// <summary>Stops the list. Called when the player touches it while it is still moving after a flick.</summary>
    void InterruptThrow()
    {
        SetThrowAfterValue();
        StopThrow();
        m_throw_flag = false;
    }

    void UpdateThrow()
    {
        if (!IsFlicked())
            return;

        int frames = ThrowFrame;
        var aim = GetThrowAim(m_flick.GetFlickVec(), ref frames);
        m_atten.Target = Target;
        m_atten.Play(aim, frames);
        m_throw_flag = true;
    }

    /// <summary>Scrolls the list to match the slider.</summary>
    public void UpdateSlideValue()
    {
        if (m_slider.Value != m_move_value)
            MoveTarget();
    }

    /// <summary>Sets the slider to match the list's scroll position.</summary>
    public void SetThrowAfterValue()
    {
        m_move_value = 0;
        if (m_max_size > 0)
            m_move_value = Math.Abs(GetScrollDistance(Target.Position - m_default_pos)) / m_max_size;
        m_slider.Value = m_move_value;
    }

    public void StopThrow()
    {
        if (ThrowFlick && m_atten.IsPlay())
            m_atten.Stop();
    }

    /// <summary>Returns the position to which the list moves after a flick.</summary>
    /// <param name="flick">The movement of the flick in pixels.</param>
    /// <param name="frames">
    /// Duration of the movement. Shortened if the list reaches its end. Extended after a strong flick.
    /// </param>
    public Vector2 GetThrowAim(Vector2 flick, ref int frames)
    {
        float flickLength = GetScrollDistance(new Vector3(flick, 0));
        float unlimitedDistance = GetThrowPower(flickLength);
        float scrollPosition = GetScrollDistance(Target.Position - m_default_pos);
        float distance = kx_u.Clamp(unlimitedDistance, -scrollPosition, m_max_size - scrollPosition);
        frames = GetThrowFrames(frames, distance, unlimitedDistance);

        if (LabelDebug != null)
            LabelDebug.Text = $"v:{flick} p={unlimitedDistance} fr={frames}";

        return new Vector2(Target.Position.X, Target.Position.Y) + ScrollDirection * distance;
    }

    /// <param name="distance">The distance that the list moves, limited by its ends.</param>
    /// <param name="unlimitedDistance">The distance that the list would move without this limit.</param>
    int GetThrowFrames(int frames, float distance, float unlimitedDistance)
    {
        bool isCutShort = Math.Abs(distance) < Math.Abs(unlimitedDistance);
        if (isCutShort)
            return Math.Max((int)(frames * distance / unlimitedDistance), 1);

        float strength = Math.Abs(unlimitedDistance / ThrowPower);
        bool isStrong = strength > 1;
        return isStrong ? frames + (int)(strength * ExtraThrowDuration * ThrowFrame) : frames;
    }

    /// <summary>Returns how far the list moves after a flick of the given length.</summary>
    public float GetThrowPower(float flickLength)
    {
        const float Percent = 0.01f;
        float distance = ThrowPower * flickLength * Percent * m_flick.BaseScreenSize.Y / Screen.Height;
        if (ThrowAccelRate <= 0)
            return distance;

        float boost = Math.Abs(ThrowAccelRate * distance / ThrowPower);
        float acceleration = kx_u.Clamp(1 + boost, 1, MaxThrowAcceleration);
        return distance * acceleration;
    }

    void MoveTarget()
    {
        m_move_value = m_slider.Value;
        if (Target != null)
            Target.Position = m_default_pos + new Vector3(ScrollDirection * m_move_value * m_max_size, 0);
    }

    bool IsFlicked() => ThrowFlick && m_flick.IsFlick();

    float GetScrollDistance(Vector3 movement) => Vector2.Dot(new Vector2(movement.X, movement.Y), ScrollDirection);

    bool IsInTouchRect(Vector2 pos) =>
        pos.Y >= Screen.Height * TouchMoveRect.Y && pos.Y <= Screen.Height * (TouchMoveRect.Y + TouchMoveRect.Height)
        && pos.X <= Screen.Width * (TouchMoveRect.X + TouchMoveRect.Width);
}

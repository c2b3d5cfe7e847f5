using System.Numerics;
using static Velmira.kx_SystemPad;

namespace Velmira;

/// <summary>
/// Controls the camera on the same object. Supports free movement, following a target, and a map that can be dragged
/// and zoomed.
/// </summary>
public partial class kx_CameraControl : Component
{
    public const int MODE_FREE = 0, MODE_NORMAL = 1, MODE_RIGHT = 2, MODE_LEFT = 3, MODE_BACK = 4;
    public const int MODE_VIEW = 5, MODE_FOLLOW = 5, MODE_ORTHO_MOVE = 6;

    /// <summary>Number of modes that the pause key cycles through.</summary>
    public const int MODE_VALUE = 6;

    /// <summary>Camera position relative to the target, indexed by mode. Null for free movement.</summary>
    static readonly Vector3?[] ModeOffsets = [null, new(0, 2, -10), new(10, 5, 0), new(-10, 5, 0), new(0, 8, -10), new(0, 20, -40)];

    static readonly (int Key, int Mode)[] ModeKeys =
    [
        (PAD_NUM_1, MODE_NORMAL), (PAD_NUM_2, MODE_RIGHT), (PAD_NUM_3, MODE_LEFT), (PAD_NUM_4, MODE_BACK),
        (PAD_NUM_5, MODE_VIEW), (PAD_NUM_0, MODE_FREE),
    ];

    /// <summary>
    /// Keyboard speed: units per frame for movements, degrees per frame for rotations. Also scales drags and taps on
    /// the map.
    /// </summary>
    public float m_speed = 1;

    public SceneObject m_target;
    public int m_mode_default = MODE_NORMAL;

    /// <summary>Offset from the target in follow mode. Only used if the target has a parent.</summary>
    public Vector3 m_target_offset_fixed;

    /// <summary>Additional offset from the target, set at runtime.</summary>
    public Vector3 m_target_offset;

    kx_SystemPad m_pad;
    kx_ObjectMove m_move;
    kx_SystemTouchSlide m_touch;
    UiCamera camera;
    Vector3 m_lookat, m_pos_default;
    int m_mode;
    bool m_ctrl_enable = true;

    protected override void OnCreate()
    {
        m_pos_default = Self.Position;
        m_pad = kx_uo.GetPad();
        m_move = Get<kx_ObjectMove>();
        m_touch = Get<kx_SystemTouchSlide>();
        camera = Get<UiCamera>();
        m_ortho_size_aim = GetOrthoSize();
        SetOrthoSizeSpeed();
    }

    protected override void OnStart() => SetMode(m_mode_default);

    protected override void OnLateFrame()
    {
        if (!m_ctrl_enable || m_pad == null)
            return;

        HandleModeKeys();
        switch (m_mode)
        {
            case MODE_FREE: Fly(); break;
            case MODE_FOLLOW: Follow(); break;
            case MODE_ORTHO_MOVE: UpdateMapMode(); break;
            default: Chase(); break;
        }
    }

    public void SetMode(int mode)
    {
        m_mode = mode;
        if (mode >= 0 && mode < ModeOffsets.Length && ModeOffsets[mode] is { } offset)
            m_lookat = offset;
    }

    public int GetMode() => m_mode;

    /// <summary>Moves the camera back to its initial position and removes the target.</summary>
    public void Reset()
    {
        Self.Position = m_pos_default;
        if (m_move != null)
            m_move.Reset();
        m_target = null!;
    }

    public bool IsMoveBusy() => m_move != null && m_move.IsBusy();

    public void SetTargetOffset(float tx, float ty, float tz) => SetTargetOffset(new Vector3(tx, ty, tz));

    public void SetTargetOffset(Vector3 offset) => m_target_offset = offset;

    public Vector3 GetTargetOffset() => m_target_offset;

    public void SetControlEnable(bool enable) => m_ctrl_enable = enable;

    public bool GetControlEnable() => m_ctrl_enable;

    /// <summary>Sets the position of the camera, and of the object "CameraOutFollow" if it exists.</summary>
    public void SetPositionFollow(Vector3 pos)
    {
        Self.Position = pos;
        var follower = kx_uo.GetObject(kx_uo.ROOT_MAIN_3D, "CameraOutFollow", reflexive: true);
        if (follower != null)
            follower.Position = pos;
    }

    void HandleModeKeys()
    {
        if (m_pad.CheckTrigger(PAD_PAUSE))
        {
            SetMode((m_mode + 1) % MODE_VALUE);
            return;
        }

        foreach (var (key, mode) in ModeKeys)
        {
            if (m_pad.CheckTrigger(key))
            {
                SetMode(mode);
                return;
            }
        }
    }

    /// <summary>
    /// Returns 1 if the positive key is held, −1 if only the negative key is held, and 0 if neither is.
    /// </summary>
    int GetAxis(int positiveKey, int negativeKey)
    {
        if (m_pad.CheckPress(positiveKey))
            return 1;
        return m_pad.CheckPress(negativeKey) ? -1 : 0;
    }

    void Fly()
    {
        int up = GetAxis(PAD_UP, PAD_DOWN);
        int right = GetAxis(PAD_RIGHT, PAD_LEFT);

        if (m_pad.CheckPress(PAD_BUTTON_1))
        {
            if (up != 0 || right != 0)
                Rotate(new Vector3(-up, right, 0) * m_speed);
            return;
        }

        bool movesForward = m_pad.CheckPress(PAD_BUTTON_0);
        var direction = movesForward ? new Vector3(0, 0, up) : new Vector3(right, up, 0);
        MoveLocally(direction * m_speed);

        bool isResetPressed = m_pad.CheckPress(PAD_BUTTON_0) && m_pad.CheckTrigger(PAD_BUTTON_2);
        if (isResetPressed)
            Self.WorldPosition = Vector3.Zero;
    }

    void Rotate(Vector3 angles)
    {
        var rotation = EulerAngles.ToQuaternion(Self.Angles) * EulerAngles.ToQuaternion(angles);
        Self.Angles = EulerAngles.FromQuaternion(rotation);
    }

    void Chase()
    {
        if (m_target == null)
            return;

        float offsetChange = GetAxis(PAD_UP, PAD_DOWN) * m_speed;
        if (m_pad.CheckPress(PAD_BUTTON_1))
            m_lookat.Y += offsetChange;
        else if (m_pad.CheckPress(PAD_BUTTON_0))
            m_lookat.Z += offsetChange;

        // Place the camera relative to the target's rotation, then turn it toward the target.
        Self.WorldPosition = m_target.WorldPosition;
        Self.WorldAngles = m_target.WorldAngles;
        MoveLocally(m_lookat);
        Self.WorldAngles = EulerAngles.FromDirection(m_target.WorldPosition - Self.WorldPosition);
    }

    /// <summary>Called every frame. Restarts the movement because the target may have moved.</summary>
    void Follow()
    {
        if (m_move == null || m_target == null)
            return;
        m_move.Move(GetFollowPosition() with { Z = Self.Position.Z });
    }

    Vector3 GetFollowPosition()
    {
        var position = m_target.Position;
        var parent = m_target.Parent;

        // By design, the offsets only apply to targets inside another object.
        if (parent == null)
            return position;

        // The camera is in the main root as well, so don't add the root's position.
        bool isParentMainRoot = parent.Name == kx_uo.ROOT_MAIN_3D;
        if (!isParentMainRoot)
            position += parent.Position;
        return position + (m_target_offset_fixed + m_target_offset);
    }

    /// <summary>Moves the camera along its own axes.</summary>
    void MoveLocally(Vector3 movement)
    {
        if (movement != Vector3.Zero)
            Self.WorldPosition += Vector3.Transform(movement, EulerAngles.ToQuaternion(Self.WorldAngles));
    }
}

using System.Numerics;
using net;
using static Velmira.TowerResident;

namespace Velmira;

/// <summary>
/// The actions of the tower's residents, alone or in groups. The master data defines the probability, speed and
/// duration of each action.
/// </summary>
public partial class TowerChara
{
    public enum ActionT
    {
        Idle,
        GetPoint,
        NormalTap,
        Drag,
        MoveFloor,
        SlantJump,
        WobblingMove,
        ViolentMove,
        FunJump,
        FunSway,
        UnnervingRolling,
        AlternatelyJump,
        WinkRoll,
    }

    const int SoloAction = 1, GroupAction = 2;

    /// <summary>The actions that residents pick at random, by <c>action_id</c> in the master data.</summary>
    static readonly Dictionary<string, ActionT> ActionsById = new()
    {
        ["act_001_0001"] = ActionT.Idle, ["act_001_0002"] = ActionT.SlantJump, ["act_001_0003"] = ActionT.WobblingMove,
        ["act_001_0004"] = ActionT.ViolentMove, ["act_001_0005"] = ActionT.FunJump, ["act_002_0001"] = ActionT.FunSway,
        ["act_002_0002"] = ActionT.UnnervingRolling, ["act_002_0003"] = ActionT.AlternatelyJump, ["act_002_0004"] = ActionT.WinkRoll,
    };

    /// <summary>
    /// Default settings for the random actions. Used if an action is missing from the master data, or if the player
    /// isn't logged in.
    /// </summary>
    static readonly List<MasterTowerActionLottery> DefaultSettings =
    [
        CreateSettings("act_001_0001", 60, FaceT.None, 400, 15),
        CreateSettings("act_001_0002", 10, FaceT.Normal, 250, 700),
        CreateSettings("act_001_0003", 10, FaceT.Weak, 50, 400, 230, 10),
        CreateSettings("act_001_0004", 10, FaceT.Shock, 1000, 30),
        CreateSettings("act_001_0005", 10, FaceT.Smile, 900),
        CreateSettings("act_002_0001", 25, FaceT.Smile, 200, 20, 4),
        CreateSettings("act_002_0002", 25, FaceT.Shock, 800, 1800, 3),
        CreateSettings("act_002_0003", 25, FaceT.Smile, 800, 100, 2),
        CreateSettings("act_002_0004", 25, FaceT.Wink, 180, 1, 50),
    ];

    static readonly MasterTowerActionLottery EmptySettings = new();

    /// <summary>The residents who can take part in the next group action.</summary>
    readonly List<TowerResident> group = [];

    /// <summary>Settings of the randomly picked actions, indexed by <see cref="ActionT"/>.</summary>
    readonly MasterTowerActionLottery?[] settingsByAction = new MasterTowerActionLottery?[(int)ActionT.WinkRoll + 1];
    List<MasterTowerActionLottery> soloActions = [], groupActions = [];

    static MasterTowerActionLottery CreateSettings(string id, int weight, FaceT face, int value1, int value2 = 0, int value3 = 0, int value4 = 0)
    {
        bool isSoloAction = id.StartsWith("act_001", StringComparison.Ordinal);
        return new MasterTowerActionLottery
        {
            action_id = id, action_type = isSoloAction ? SoloAction : GroupAction, weight = weight, face_type = (int)face,
            value1 = value1, value2 = value2, value3 = value3, value4 = value4,
        };
    }

    void ReadActions()
    {
        var rows = DefaultSettings;
        if (Logined.Instance.IsLogined)
            rows = WebMasterData.Instance.Master?.masterTowerActionLottery ?? [];

        foreach (var defaults in DefaultSettings)
        {
            var action = ActionsById[defaults.action_id];
            settingsByAction[(int)action] = rows.Find(row => IsSameAction(row, defaults)) ?? defaults;
        }

        soloActions = rows.FindAll(static row => row.action_type == SoloAction);
        groupActions = rows.FindAll(static row => row.action_type == GroupAction && GetAction(row) != ActionT.Idle);
    }

    /// <summary>Returns Idle if the <c>action_id</c> is unknown or doesn't match the <c>action_type</c>.</summary>
    static ActionT GetAction(MasterTowerActionLottery row) =>
        DefaultSettings.Exists(known => IsSameAction(row, known)) ? ActionsById[row.action_id] : ActionT.Idle;

    static bool IsSameAction(MasterTowerActionLottery row, MasterTowerActionLottery other) =>
        (row.action_id, row.action_type) == (other.action_id, other.action_type);

    static bool GetRandomBool() => kx_u.Rand(0, 1) == 0;

    /// <summary>Returns the value increased by a random fraction, up to <paramref name="max"/>.</summary>
    static float AddRandomFraction(float value, float max)
    {
        // The random numbers are integers, so count in hundredths.
        int maxHundredths = (int)(value * max * 100) - 1;
        return value + (kx_u.Rand(0, Math.Max(maxHundredths, 0)) / 100f);
    }

    static float RandomizeDirection(float speed) => GetRandomBool() ? speed : -speed;

    void ChangeAction(TowerResident resident, ActionT action, bool startsRollingLeft = false, float groupDelay = 0)
    {
        resident.Action = action;
        resident.Step = ActionStep.NotStarted;
        resident.StartsRollingLeft = startsRollingLeft;
        resident.GroupDelay = groupDelay;
        resident.OnDrag = false;
        resident.IsExclusive = false;
        resident.IgnoresGravity = false;
        resident.IsPushedSidewaysOnly = false;
        resident.Sleep.SetActive(false);
    }

    void UpdateAction(TowerResident resident)
    {
        if (resident.Step == ActionStep.NotStarted)
        {
            resident.Step = ActionStep.Started;
            resident.Settings = settingsByAction[(int)resident.Action] ?? EmptySettings;

            // In AlternatelyJump and WinkRoll, the residents take turns, so their faces change later.
            bool changesFaceAtStart = resident.Action is ActionT.SlantJump or ActionT.WobblingMove or ActionT.ViolentMove
                or ActionT.FunJump or ActionT.FunSway or ActionT.UnnervingRolling;
            if (changesFaceAtStart)
                ShowFace(resident);

            StartAction(resident);
            return;
        }

        resident.Timer -= Clock.Delta;

        switch (resident.Action)
        {
            case ActionT.Idle: UpdateIdle(resident); break;
            case ActionT.GetPoint: UpdateLike(resident); break;
            case ActionT.Drag: UpdateDrag(resident); break;
            case ActionT.MoveFloor: UpdateFloorChange(resident); break;
            case ActionT.SlantJump or ActionT.FunJump: EndActionIf(resident, resident.OnFloor); break;
            case ActionT.WobblingMove: Wobble(resident); break;
            case ActionT.ViolentMove: EndActionIf(resident, resident.Timer < 0); break;
            case ActionT.FunSway: Sway(resident); break;
            case ActionT.UnnervingRolling: Roll(resident); break;
            case ActionT.AlternatelyJump: JumpRepeatedly(resident); break;
            case ActionT.WinkRoll: SpinRepeatedly(resident); break;
        }
    }

    /// <summary>Returns a random facial expression other than winking.</summary>
    static FaceT GetRandomFace() => (FaceT)kx_u.Rand((int)FaceT.Normal, (int)FaceT.Smile);

    /// <summary>Shows the facial expression defined for the current action.</summary>
    static void ShowFace(TowerResident resident) => resident.SetFace((FaceT)Math.Clamp(resident.Settings!.face_type, 0, (int)FaceT.Wink));

    /// <summary>
    /// Starts the current action. The meaning of the values in the settings depends on the action. Durations are in
    /// hundredths of a second.
    /// </summary>
    void StartAction(TowerResident resident)
    {
        var settings = resident.Settings!;

        switch (resident.Action)
        {
            // Reactions to touch
            case ActionT.GetPoint:
                StartLike(resident);
                break;
            case ActionT.NormalTap:
                ReactToTap(resident);
                break;
            case ActionT.Drag:
                ShowSurprise(resident);
                resident.IgnoresGravity = true;
                break;
            case ActionT.MoveFloor:
                StartFloorChange(resident);
                break;

            // Random actions
            case ActionT.Idle:
                Stop(resident, keepFalling: true);
                resident.Timer = AddRandomFraction(settings.value1 / 100f, max: 0.5f);
                break;
            case ActionT.SlantJump:
                resident.Speed.X = RandomizeDirection(AddRandomFraction(settings.value1, max: 0.2f));
                resident.Speed.Y = AddRandomFraction(settings.value2, max: 0.1f);
                SetEmotion(resident);
                break;
            case ActionT.WobblingMove:
                StartWobbling(resident, settings);
                SetEmotion(resident);
                break;
            case ActionT.ViolentMove:
                resident.Speed.X = RandomizeDirection(AddRandomFraction(settings.value1, max: 0.25f));
                resident.Timer = AddRandomFraction(settings.value2 / 100f, max: 0.5f);
                SetEmotion(resident);
                break;
            case ActionT.FunJump:
                resident.Speed.Y = AddRandomFraction(settings.value1, max: 0.25f);
                SetEmotion(resident);
                break;
            case ActionT.FunSway:
                StartSwaying(resident, settings);
                SetEmotion(resident);
                break;
            case ActionT.UnnervingRolling:
                resident.Speed.X = resident.StartsRollingLeft ? -settings.value1 : settings.value1;
                resident.SpinSpeed = -Math.Sign(resident.Speed.X) * settings.value2;
                resident.CompletedMoves = 0;
                SetEmotion(resident, time: 0.4f);
                break;

            // Group actions in which the residents take turns
            case ActionT.AlternatelyJump:
                resident.Timer = resident.GroupDelay;
                resident.RemainingMoves = Math.Max(settings.value3, 1);
                break;
            case ActionT.WinkRoll:
                resident.Timer = resident.GroupDelay;
                resident.RemainingMoves = Math.Max(settings.value2, 1);
                break;
        }
    }

    static void StartWobbling(TowerResident resident, MasterTowerActionLottery settings)
    {
        resident.Speed = new Vector2(RandomizeDirection(AddRandomFraction(settings.value1, max: 0.25f)), 0);
        resident.Timer = AddRandomFraction(settings.value2 / 100f, max: 0.5f);
        resident.WavePhase = 0;
        resident.WaveFrequency = AddRandomFraction(settings.value3, max: 0.25f);
        resident.WaveSpeed = AddRandomFraction(settings.value4, max: 0.5f);
        resident.IgnoresGravity = true;
        resident.IsPushedSidewaysOnly = true;
    }

    static void StartSwaying(TowerResident resident, MasterTowerActionLottery settings)
    {
        int halfSwing = settings.value2;
        resident.SpinSpeed = -settings.value1;
        resident.SwingAngle = 2 * halfSwing;

        // The first swing starts upright, in the middle, so half of it already counts as done.
        resident.RotatedAngle = halfSwing;
        resident.CompletedMoves = 0;
        resident.SetPivotAtFeet(true);
    }

    void EndActionIf(TowerResident resident, bool isOver)
    {
        if (isOver)
            ChangeAction(resident, ActionT.Idle);
    }

    /// <summary>Stops the resident and resets the rotation.</summary>
    static void Stop(TowerResident resident, bool keepFalling)
    {
        resident.Speed = new Vector2(0, keepFalling ? resident.Speed.Y : 0);
        resident.SetPivotAtFeet(false);
        resident.Angles = Vector3.Zero;
    }

    // Random actions

    void UpdateIdle(TowerResident resident)
    {
        if (resident.Timer >= 0)
            return;

        int stayIdlePercent = resident.Settings!.value2;
        if (kx_u.Rand(0, 99) < stayIdlePercent)
            ContinueIdling(resident);
        else
            StartRandomAction(resident);
    }

    /// <summary>Keeps idling, with a new facial expression.</summary>
    void ContinueIdling(TowerResident resident)
    {
        resident.SetFace(GetRandomFace());
        if (GetRandomBool())
            SetEmotion(resident);

        ChangeAction(resident, ActionT.Idle);
        bool areEyesClosed = resident.Face == FaceT.Smile;
        resident.Sleep.SetActive(towerMain.IsNight && areEyesClosed);
    }

    /// <summary>Starts a random action, either alone or together with all idle residents on the same floor.</summary>
    void StartRandomAction(TowerResident resident)
    {
        CollectIdleGroup(resident);
        bool isGroupAction = ShouldStartGroupAction(group.Count);
        var row = PickAction(isGroupAction ? groupActions : soloActions);

        // If there is no action to pick, try again in the next frame.
        if (row == null)
            return;

        if (isGroupAction)
            StartGroupAction(GetAction(row));
        else
            ChangeAction(resident, GetAction(row));
    }

    /// <summary>Collects this resident and everyone else who is idle on the same floor.</summary>
    void CollectIdleGroup(TowerResident resident)
    {
        group.Clear();
        group.Add(resident);
        foreach (var other in residents)
        {
            if (other != resident && other.Floor == resident.Floor && other.Action == ActionT.Idle)
                group.Add(other);
        }
    }

    /// <param name="idleCount">
    /// Number of idle residents on the floor, including the one who is picking an action.
    /// </param>
    static bool ShouldStartGroupAction(int idleCount)
    {
        if (idleCount == 1)
            return false;

        if (TowerMain.GetMasterTowerConfig() is not { } tower)
        {
            int chancePercent = idleCount == 2 ? 25 : 32;
            return kx_u.Rand(0, 99) < chancePercent;
        }

        int soloWeight = tower.action1_weight;
        int groupWeight = tower.action2_weight + (idleCount > 2 ? tower.action3_weight : 0);
        int roll = kx_u.Rand(0, Math.Max(soloWeight + groupWeight - 1, 0));
        return roll >= soloWeight;
    }

    static MasterTowerActionLottery? PickAction(List<MasterTowerActionLottery> candidates)
    {
        int total = 0;
        foreach (var row in candidates)
            total += row.weight;

        int roll = kx_u.Rand(0, Math.Max(total - 1, 0));
        foreach (var row in candidates)
        {
            roll -= row.weight;
            if (roll < 0)
                return row;
        }

        return null;
    }

    void StartGroupAction(ActionT action)
    {
        bool startsRollingLeft = GetRandomBool();
        float delayPerResident = GetDelayPerResident(action);
        for (int i = 0; i < group.Count; i++)
            ChangeAction(group[i], action, startsRollingLeft, delayPerResident * i);
    }

    /// <summary>
    /// Returns the time in seconds after which the next resident in the group starts. 0 if they all start together.
    /// </summary>
    float GetDelayPerResident(ActionT action)
    {
        var settings = settingsByAction[(int)action]!;
        switch (action)
        {
            case ActionT.AlternatelyJump:
                // Each resident jumps several times. Spread the group evenly over the pause between two jumps.
                float pauseBetweenJumps = settings.value2 / 100f;
                return pauseBetweenJumps / group.Count;
            case ActionT.WinkRoll:
                return settings.value3 / 100f;
            default:
                return 0;
        }
    }

    void Wobble(TowerResident resident)
    {
        resident.WavePhase = (resident.WavePhase + (resident.WaveFrequency * Clock.Delta)) % 360;
        resident.Speed.Y = MathF.Sin(resident.WavePhase * MathF.PI / 180) * resident.WaveSpeed;
        EndActionIf(resident, resident.Timer < 0);
    }

    void Sway(TowerResident resident)
    {
        Rotate(resident, Vector3.UnitZ);

        int swayCount = Math.Max(resident.Settings!.value3, 1);
        // A sway is two swings, one to each side. The first swing starts in the middle, so StartSwaying has already
        // counted half of it. After the last sway, half a swing returns the resident upright.
        bool isReturningUpright = resident.CompletedMoves == 2 * swayCount;
        float angle = isReturningUpright ? resident.SwingAngle / 2 : resident.SwingAngle;
        if (resident.RotatedAngle <= angle)
            return;

        if (isReturningUpright)
        {
            ChangeAction(resident, ActionT.Idle);
            return;
        }

        resident.SpinSpeed = -resident.SpinSpeed;
        resident.RotatedAngle = 0;
        resident.CompletedMoves++;
    }

    static void Rotate(TowerResident resident, Vector3 axis)
    {
        float angle = resident.SpinSpeed * Clock.Delta;
        resident.Angles += axis * angle;
        resident.RotatedAngle += Math.Abs(angle);
    }

    void Roll(TowerResident resident)
    {
        Rotate(resident, Vector3.UnitZ);
        if (!resident.HasHitWall)
            return;

        resident.CompletedMoves++;
        if (resident.CompletedMoves >= resident.Settings!.value3)
        {
            ChangeAction(resident, ActionT.Idle);
            return;
        }

        resident.Speed.X = -resident.Speed.X;
        resident.SpinSpeed = -resident.SpinSpeed;
        SetEmotion(resident, time: 0.4f);
    }

    /// <summary>Makes a resident jump several times. In a group, the residents start one after another.</summary>
    void JumpRepeatedly(TowerResident resident)
    {
        // The timer contains the delay before the first jump, then the pause between two jumps.
        bool isWaiting = resident.Timer >= 0;
        if (isWaiting || !resident.OnFloor)
            return;

        if (resident.RemainingMoves == 0)
        {
            ChangeAction(resident, ActionT.Idle);
            return;
        }

        resident.RemainingMoves--;
        ShowFace(resident);
        resident.Speed.Y = resident.Settings!.value1;
        resident.Timer = resident.Settings.value2 / 100f;
        SetEmotion(resident);
    }

    /// <summary>Spins a resident around the vertical axis. In a group, the residents start one after another.</summary>
    void SpinRepeatedly(TowerResident resident)
    {
        // The timer contains the delay before this resident's first spin.
        bool isWaiting = resident.Timer >= 0;
        if (isWaiting)
            return;

        bool isStarting = resident.Step == ActionStep.Started;
        if (isStarting)
        {
            ShowFace(resident);
            resident.Step = ActionStep.Spinning;
            resident.SpinSpeed = -resident.Settings!.value1;
            resident.RotatedAngle = 0;
            SetEmotion(resident, time: 0.5f);
        }

        Rotate(resident, Vector3.UnitY);
        bool hasCompletedSpin = resident.RotatedAngle > 360;
        if (!hasCompletedSpin)
            return;

        resident.RotatedAngle = 0;
        resident.RemainingMoves--;
        EndActionIf(resident, resident.RemainingMoves < 1);
    }
}

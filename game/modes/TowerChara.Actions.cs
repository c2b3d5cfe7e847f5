using System.Numerics;
using net;
using static Velmira.TowerResident;

namespace Velmira;

/// <summary>
/// The actions of the tower's residents, alone or in groups. The master data defines the probability of each one, and
/// values such as its speed and duration.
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

    /// <summary>The actions that are picked at random, by their <c>action_id</c> in the master data.</summary>
    static readonly Dictionary<string, ActionT> actions = new()
    {
        ["act_001_0001"] = ActionT.Idle, ["act_001_0002"] = ActionT.SlantJump, ["act_001_0003"] = ActionT.WobblingMove,
        ["act_001_0004"] = ActionT.ViolentMove, ["act_001_0005"] = ActionT.FunJump, ["act_002_0001"] = ActionT.FunSway,
        ["act_002_0002"] = ActionT.UnnervingRolling, ["act_002_0003"] = ActionT.AlternatelyJump, ["act_002_0004"] = ActionT.WinkRoll,
    };

    /// <summary>
    /// Default settings for actions that are missing from the master data, and for when the player isn't logged in.
    /// </summary>
    static readonly List<MasterTowerActionLottery> defaultSettings =
    [
        CreateSettings("act_001_0001", 60, FaceT.None, 400, 15), CreateSettings("act_001_0002", 10, FaceT.Normal, 250, 700),
        CreateSettings("act_001_0003", 10, FaceT.Weak, 50, 400, 230, 10), CreateSettings("act_001_0004", 10, FaceT.Shock, 1000, 30),
        CreateSettings("act_001_0005", 10, FaceT.Smile, 900), CreateSettings("act_002_0001", 25, FaceT.Smile, 200, 20, 4),
        CreateSettings("act_002_0002", 25, FaceT.Shock, 800, 1800, 3), CreateSettings("act_002_0003", 25, FaceT.Smile, 800, 100, 2),
        CreateSettings("act_002_0004", 25, FaceT.Wink, 180, 1, 50),
    ];

    static readonly MasterTowerActionLottery noSettings = new();

    readonly List<TowerResident> group = [];
    readonly MasterTowerActionLottery?[] settings = new MasterTowerActionLottery?[(int)ActionT.WinkRoll + 1];
    List<MasterTowerActionLottery> soloActions = [], groupActions = [];

    static MasterTowerActionLottery CreateSettings(string id, int weight, FaceT face, int value1, int value2 = 0, int value3 = 0, int value4 = 0) => new()
    {
        action_id = id, action_type = id.StartsWith("act_001", StringComparison.Ordinal) ? SoloAction : GroupAction, weight = weight,
        face_type = (int)face, value1 = value1, value2 = value2, value3 = value3, value4 = value4,
    };

    void ReadActions()
    {
        List<MasterTowerActionLottery> rows = Logined.Instance.IsLogined ? WebMasterData.Instance.Master?.masterTowerActionLottery ?? [] : defaultSettings;
        foreach (var fallback in defaultSettings)
            settings[(int)actions[fallback.action_id]] = rows.Find(row => IsSameAction(row, fallback)) ?? fallback;
        soloActions = rows.FindAll(static row => row.action_type == SoloAction);
        groupActions = rows.FindAll(static row => row.action_type == GroupAction && GetAction(row) != ActionT.Idle);
    }

    /// <summary>Returns Idle if the <c>action_id</c> is unknown or doesn't match the <c>action_type</c>.</summary>
    static ActionT GetAction(MasterTowerActionLottery row) =>
        defaultSettings.Exists(known => IsSameAction(row, known)) ? actions[row.action_id] : ActionT.Idle;

    static bool IsSameAction(MasterTowerActionLottery row, MasterTowerActionLottery other) =>
        (row.action_id, row.action_type) == (other.action_id, other.action_type);

    static bool RandomBool => kx_u.Rand(0, 1) == 0;

    /// <summary>Adds a random amount to a value, up to the given fraction of it.</summary>
    static float AddRandomAmount(float value, float fraction) => value + (kx_u.Rand(0, Math.Max((int)(value * fraction * 100) - 1, 0)) / 100f);

    static float RandomizeDirection(float speed) => RandomBool ? speed : -speed;

    void ChangeAction(TowerResident chara, ActionT action, bool direction = false, float delay = 0)
    {
        (chara.Action, chara.Step, chara.RollsLeft, chara.GroupDelay) = (action, 0, direction, delay);
        chara.OnDrag = chara.IsExclusive = chara.NoGravity = chara.IsPushedSidewaysOnly = false;
        chara.Sleep.SetActive(false);
    }

    void UpdateAction(TowerResident chara)
    {
        if (chara.Step == 0)
        {
            chara.Step = 1;
            chara.Settings = settings[(int)chara.Action] ?? noSettings;
            if (chara.Action is >= ActionT.SlantJump and < ActionT.AlternatelyJump)
                ShowFace(chara);
            StartAction(chara, chara.Settings);
            return;
        }
        chara.Timer -= Clock.Delta;
        switch (chara.Action)
        {
            case ActionT.Idle: UpdateIdle(chara); break;
            case ActionT.GetPoint: UpdateHeart(chara); break;
            case ActionT.Drag: UpdateDrag(chara); break;
            case ActionT.MoveFloor: UpdateFloorChange(chara); break;
            case ActionT.SlantJump or ActionT.FunJump: EndActionIf(chara, chara.OnFloor); break;
            case ActionT.WobblingMove: Wobble(chara); break;
            case ActionT.ViolentMove: EndActionIf(chara, chara.Timer < 0); break;
            case ActionT.FunSway: Sway(chara); break;
            case ActionT.UnnervingRolling: Roll(chara); break;
            case ActionT.AlternatelyJump: JumpOneByOne(chara); break;
            case ActionT.WinkRoll: SpinOneByOne(chara); break;
        }
    }

    /// <summary>
    /// Shows the face for the current action. If the residents of a group take turns, it is shown when a resident's
    /// turn starts.
    /// </summary>
    static void ShowFace(TowerResident chara) => chara.SetFace((FaceT)Math.Clamp(chara.Settings!.face_type, 0, (int)FaceT.Wink));

    void StartAction(TowerResident chara, MasterTowerActionLottery row)
    {
        switch (chara.Action)
        {
            case ActionT.Idle:
                Stop(chara, keepFalling: true);
                chara.Timer = AddRandomAmount(row.value1 / 100f, 0.5f);
                return;
            case ActionT.GetPoint: SendHeart(chara); return;
            case ActionT.NormalTap: ReactToTap(chara); return;
            case ActionT.Drag: ShowSurprise(chara); chara.NoGravity = true; return;
            case ActionT.MoveFloor: StartFloorChange(chara); return;
            case ActionT.SlantJump: chara.Speed = new Vector2(RandomizeDirection(AddRandomAmount(row.value1, 0.2f)), AddRandomAmount(row.value2, 0.1f)); break;
            case ActionT.WobblingMove:
                chara.Speed = new Vector2(RandomizeDirection(AddRandomAmount(row.value1, 0.25f)), 0);
                (chara.Timer, chara.WavePhase) = (AddRandomAmount(row.value2 / 100f, 0.5f), 0);
                (chara.SpinSpeed, chara.Limit) = (AddRandomAmount(row.value3, 0.25f), AddRandomAmount(row.value4, 0.5f));
                chara.NoGravity = chara.IsPushedSidewaysOnly = true;
                break;
            case ActionT.ViolentMove:
                chara.Speed.X = RandomizeDirection(AddRandomAmount(row.value1, 0.25f));
                chara.Timer = AddRandomAmount(row.value2 / 100f, 0.5f);
                break;
            case ActionT.FunJump: chara.Speed.Y = AddRandomAmount(row.value1, 0.25f); break;
            case ActionT.FunSway:
                (chara.SpinSpeed, chara.RotatedAngle, chara.Limit, chara.Count) = (-row.value1, row.value2, 2 * row.value2, 0);
                chara.SetPivotAtFeet(true);
                break;
            case ActionT.UnnervingRolling:
                chara.Speed.X = chara.RollsLeft ? -row.value1 : row.value1;
                (chara.SpinSpeed, chara.Count) = (-Math.Sign(chara.Speed.X) * row.value2, 0);
                SetEmotion(chara, 0.4f);
                return;
            case ActionT.AlternatelyJump or ActionT.WinkRoll:
                (chara.Timer, chara.Count) = (chara.GroupDelay, Math.Max(chara.Action == ActionT.WinkRoll ? row.value2 : row.value3, 1));
                return;
        }
        SetEmotion(chara, 0);
    }

    void EndActionIf(TowerResident chara, bool isOver)
    {
        if (isOver)
            ChangeAction(chara, ActionT.Idle);
    }

    static void Stop(TowerResident chara, bool keepFalling)
    {
        chara.Speed = new Vector2(0, keepFalling ? chara.Speed.Y : 0);
        chara.SetPivotAtFeet(false);
        chara.Angles = Vector3.Zero;
    }

    // Random actions

    void UpdateIdle(TowerResident chara)
    {
        if (chara.Timer >= 0)
            return;
        if (kx_u.Rand(0, 99) < chara.Settings!.value2)
        {
            chara.SetFace((FaceT)kx_u.Rand((int)FaceT.Normal, (int)FaceT.Smile));
            if (RandomBool)
                SetEmotion(chara, 0);
            ChangeAction(chara, ActionT.Idle);
            chara.Sleep.SetActive(towerMain.IsNight && chara.Face == FaceT.Smile);
            return;
        }
        CollectIdleGroup(chara);
        bool withOthers = ShouldStartGroupAction(group.Count);
        // If there is no action to pick, try again in the next frame.
        if (PickAction(withOthers ? groupActions : soloActions) is not { } row)
            return;
        if (withOthers)
            StartGroupAction(GetAction(row));
        else
            ChangeAction(chara, GetAction(row));
    }

    /// <summary>Collects this resident and everyone else who is idle on the same floor.</summary>
    void CollectIdleGroup(TowerResident chara)
    {
        group.Clear();
        group.Add(chara);
        foreach (var other in charas)
            if (other != chara && other.Floor == chara.Floor && other.Action == ActionT.Idle)
                group.Add(other);
    }

    /// <param name="count">Number of idle residents on the floor, including the one who picks an action.</param>
    static bool ShouldStartGroupAction(int count)
    {
        if (count == 1)
            return false;
        if (TowerMain.GetMasterTowerConfig() is not { } tower)
            return kx_u.Rand(0, 99) < (count == 2 ? 25 : 32);
        int others = tower.action2_weight + (count > 2 ? tower.action3_weight : 0);
        return kx_u.Rand(0, Math.Max(tower.action1_weight + others - 1, 0)) >= tower.action1_weight;
    }

    static MasterTowerActionLottery? PickAction(List<MasterTowerActionLottery> candidates)
    {
        int total = 0;
        foreach (var row in candidates)
            total += row.weight;
        int roll = kx_u.Rand(0, Math.Max(total - 1, 0));
        foreach (var row in candidates)
            if ((roll -= row.weight) < 0)
                return row;
        return null;
    }

    void StartGroupAction(ActionT action)
    {
        var row = settings[(int)action]!;
        bool direction = RandomBool;
        float period = action switch
        {
            ActionT.AlternatelyJump => row.value2 / 100f / group.Count,
            ActionT.WinkRoll => row.value3 / 100f,
            _ => 0,
        };
        for (int i = 0; i < group.Count; i++)
            ChangeAction(group[i], action, direction, period * i);
    }

    void Wobble(TowerResident chara)
    {
        chara.WavePhase = (chara.WavePhase + (chara.SpinSpeed * Clock.Delta)) % 360;
        chara.Speed.Y = MathF.Sin(chara.WavePhase * MathF.PI / 180) * chara.Limit;
        EndActionIf(chara, chara.Timer < 0);
    }

    void Sway(TowerResident chara)
    {
        Rotate(chara, Vector3.UnitZ);
        int swings = 2 * Math.Max(chara.Settings!.value3, 1);
        if (chara.Count < swings ? chara.RotatedAngle <= chara.Limit : chara.RotatedAngle <= chara.Limit / 2)
            return;
        if (chara.Count == swings)
        {
            ChangeAction(chara, ActionT.Idle);
            return;
        }
        (chara.SpinSpeed, chara.RotatedAngle) = (-chara.SpinSpeed, 0);
        chara.Count++;
    }

    static void Rotate(TowerResident chara, Vector3 axis)
    {
        float angle = chara.SpinSpeed * Clock.Delta;
        chara.Angles += axis * angle;
        chara.RotatedAngle += Math.Abs(angle);
    }

    void Roll(TowerResident chara)
    {
        Rotate(chara, Vector3.UnitZ);
        if (!chara.HasHitWall)
            return;
        if (++chara.Count >= chara.Settings!.value3)
        {
            ChangeAction(chara, ActionT.Idle);
            return;
        }
        (chara.Speed.X, chara.SpinSpeed) = (-chara.Speed.X, -chara.SpinSpeed);
        SetEmotion(chara, 0.4f);
    }

    void JumpOneByOne(TowerResident chara)
    {
        if (chara.Timer >= 0 || !chara.OnFloor)
            return;
        if (chara.Count-- == 0)
        {
            ChangeAction(chara, ActionT.Idle);
            return;
        }
        ShowFace(chara);
        (chara.Speed.Y, chara.Timer) = (chara.Settings!.value1, chara.Settings.value2 / 100f);
        SetEmotion(chara, 0);
    }

    /// <summary>Spins a resident around the vertical axis. In a group, they spin one after another.</summary>
    void SpinOneByOne(TowerResident chara)
    {
        if (chara.Timer >= 0)
            return;
        if (chara.Step == 1)
        {
            ShowFace(chara);
            (chara.Step, chara.SpinSpeed, chara.RotatedAngle) = (2, -chara.Settings!.value1, 0);
            SetEmotion(chara, 0.5f);
        }
        Rotate(chara, Vector3.UnitY);
        if (chara.RotatedAngle <= 360)
            return;
        chara.RotatedAngle = 0;
        EndActionIf(chara, --chara.Count < 1);
    }
}

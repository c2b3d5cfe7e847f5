using System.Numerics;
using net;

namespace Velmira;

/// <summary>
/// The residents of the tower: their positions, movement, collisions and touch input. TowerChara.Actions.cs contains
/// the actions they perform, TowerChara.Touch.cs their reactions to touch.
/// </summary>
public partial class TowerChara : Component
{
    const int DEPTH_GAP = 10;

    /// <summary>
    /// Number of rows on a floor: the ground and two benches. On crowded floors, residents are spread across the rows
    /// so that they don't overlap.
    /// </summary>
    const int Rows = 3;

    const int RowCapacity = 4;

    /// <summary>If more residents than this live on a floor, they are drawn smaller to keep the room visible.</summary>
    const int CrowdSize = 8;

    const float CrowdScale = 0.8f;

    /// <summary>The first resident. The others are cloned from it.</summary>
    public TowerResident CharaBase;
    public float CharaRadius = 54;

    /// <summary>Half the width of a floor.</summary>
    public float FloorWidth = 210;

    /// <summary>Height of the ground that residents stand on, measured from the lower edge of their room.</summary>
    public float FloorHeight = 20;

    /// <summary>Distance from the ground to the first bench, and from there to the second.</summary>
    public float BenchHeight = 84;

    /// <summary>For each floor from the top down, the chance that a resident is placed there, in percent.</summary>
    public int[] FloorPutProb = [];

    /// <summary>Fraction of the overlap between two residents that is resolved per frame, at 60 FPS.</summary>
    public float CharaReviseRate = 0.05f;

    public float SerifDspTime = 1;
    public float EmotionDspTime = 1;

    /// <summary>Number of quick taps that make a resident move to another floor.</summary>
    public int MoveTapCnt = 5;
    public float TapIntervalTime = 0.5f;
    public float MoveFloorTime = 0.8f;

    /// <summary>Number of residents when the player isn't logged in.</summary>
    public int DebugCharaCnt = 3;

    TowerResident[] residents = [];
    TowerMain towerMain;
    float gravity;

    /// <summary>Number of drawing depths reserved for each row: one for every resident.</summary>
    int LayersPerRow => residents.Length;

    /// <summary>Maximum distance of a resident from the floor's center.</summary>
    float MaxX => FloorWidth - CharaRadius;

    /// <summary>Whether all residents ignore taps and drags. This also disables the screen's buttons.</summary>
    bool IsTouchBlocked { get => towerMain.ExitScene; set => towerMain.ExitScene = value; }

    protected override void OnCreate() => towerMain = Get<TowerMain>();

    /// <summary>Returns random residents for players who aren't logged in.</summary>
    public List<TowerCharacterInfo> CreateSamples() =>
        [.. Enumerable.Range(0, DebugCharaCnt).Select(static _ => new TowerCharacterInfo { characterId = $"chr_{kx_u.Rand(1, 25):0000}" })];

    public void MakeChara(List<TowerCharacterInfo> characters)
    {
        ReadSettings();
        CharaBase.Self.SetActive(characters.Count > 0);
        CharaBase.Emotion.Prepare();
        if (characters.Count == 0)
            return;

        for (int i = 1; i < characters.Count; i++)
            CharaBase.Self.Clone().SetParent(CharaBase.Self.Parent);
        residents = [.. CharaBase.Self.Parent.Children.Select(static clone => clone.Get<TowerResident>())];

        int[] floors = ChooseFloors(characters.Count);
        for (int i = 0; i < residents.Length; i++)
        {
            var resident = residents[i];
            resident.SetCharacter(characters[i]);
            SetDepth(resident, i);
            AssignFloor(resident, floors[i]);
            resident.Position = new Vector2(FindFreeX(resident), GetStandingY(resident));
        }

        UpdateSizes();
        UpdatePositions();
    }

    /// <summary>Reads the gravity and the residents' actions from the master data.</summary>
    void ReadSettings()
    {
        int halfGravity = TowerMain.GetMasterTowerConfig()?.action_gravity ?? 1200;
        gravity = 2 * halfGravity;
        ReadActions();
    }

    void UpdateSizes()
    {
        foreach (var resident in residents)
        {
            bool isCrowded = residents.Count(other => other.Floor == resident.Floor) > CrowdSize;
            resident.SetSize(isCrowded ? CrowdScale : 1);
        }
    }

    /// <summary>Sets the drawing order of a new resident. New residents start in the front row.</summary>
    void SetDepth(TowerResident resident, int index)
    {
        RaiseDepth(resident.Self, ((Rows - 1) * LayersPerRow) + index);
        // Draw speech bubbles and hearts in front of all residents.
        foreach (var part in (SceneObject[])[resident.Serif, resident.Point, resident.Heart])
            RaiseDepth(part, Rows * LayersPerRow);
    }

    static void RaiseDepth(SceneObject part, int steps)
    {
        foreach (var widget in part.GetAll<Widget>(includeHidden: true))
            widget.Depth += DEPTH_GAP * steps;
    }

    void AssignFloor(TowerResident resident, int floor)
    {
        int row = FindRow(resident, floor);
        // Draw front rows over the rows behind them.
        RaiseDepth(resident.Self, (resident.Row - row) * LayersPerRow);
        resident.Floor = floor;
        resident.Row = row;

        // Row 0 is the ground, row 1 the first bench and row 2 the second.
        int benchCount = row;
        for (int i = 0; i < benchCount; i++)
            towerMain.Floors[floor].Benches[i].SetActive(true);
    }

    /// <summary>Returns the first row with space for a resident, or the least crowded one if all are full.</summary>
    int FindRow(TowerResident resident, int floor)
    {
        Span<int> counts = stackalloc int[Rows];
        foreach (var other in residents)
        {
            if (other != resident && other.Floor == floor)
                counts[other.Row]++;
        }

        int leastCrowdedRow = 0;
        for (int row = 0; row < Rows; row++)
        {
            if (counts[row] < RowCapacity)
                return row;
            if (counts[row] < counts[leastCrowdedRow])
                leastCrowdedRow = row;
        }

        return leastCrowdedRow;
    }

    /// <summary>Returns a random X position at which the resident overlaps as little as possible with others.</summary>
    float FindFreeX(TowerResident resident)
    {
        int maxX = (int)MaxX;
        var neighbors = Array.FindAll(residents, other => other != resident && IsInSameRow(other, resident));
        float minDistance = 2 * CharaRadius;

        while (true)
        {
            float x = kx_u.Rand(-maxX, maxX);
            bool isTooClose = Array.Exists(neighbors, other => Math.Abs(other.Position.X - x) < minDistance);
            if (!isTooClose)
                return x;

            // With each failed attempt, accept a smaller distance.
            minDistance -= 2;
        }
    }

    static bool IsInSameRow(TowerResident first, TowerResident second) => first.Floor == second.Floor && first.Row == second.Row;

    /// <summary>
    /// Picks a floor for each resident, mostly near the top. Residents who don't fit anywhere else live on the top
    /// floor.
    /// </summary>
    int[] ChooseFloors(int count)
    {
        int top = towerMain.Info.Floor;
        int[] floors = new int[count];
        int[] residentCounts = new int[top + 1];

        for (int i = 0; i < count; i++)
        {
            if (PickRandomFloor() is { } floor)
                MoveIn(i, floor);
        }

        // Residents without a floor, for example because theirs was full, get the highest floor that still has space.
        for (int i = 0; i < count; i++)
        {
            if (floors[i] == 0)
                MoveIn(i, FindHighestFreeFloor() ?? top);
        }

        return floors;

        int? PickRandomFloor()
        {
            int roll = kx_u.Rand(0, 99);
            for (int i = 0; i < FloorPutProb.Length; i++)
            {
                if (roll >= FloorPutProb[i])
                    roll -= FloorPutProb[i];
                else if (HasSpace(top - i))
                    return top - i;
            }

            return null;
        }

        int? FindHighestFreeFloor()
        {
            for (int i = 0; i < FloorPutProb.Length; i++)
            {
                if (HasSpace(top - i))
                    return top - i;
            }

            return null;
        }

        bool HasSpace(int floor) => floor >= 1 && residentCounts[floor] < towerMain.FloorCharaMax;

        void MoveIn(int resident, int floor)
        {
            floors[resident] = floor;
            residentCounts[floor]++;
        }
    }

    float GetStandingY(TowerResident resident) =>
        (resident.Floor * towerMain.FloorHeight) + FloorHeight + (resident.Row * BenchHeight) + CharaRadius;

    protected override void OnFrame()
    {
        if (residents.Length == 0)
            return;

        foreach (var resident in residents)
            UpdateAction(resident);
        foreach (var resident in residents)
            UpdateMove(resident);
        foreach (var resident in residents)
            UpdateTimers(resident);

        float overlapFraction = Common.ReviseRateAdjust(CharaReviseRate, Clock.Delta);
        foreach (var resident in residents)
            PushApart(resident, overlapFraction);
        foreach (var resident in residents)
            UpdateWallCollision(resident);

        UpdatePositions();
        RotateUpdateOrder();
    }

    /// <summary>Rotates the update order, so that no resident is always updated first.</summary>
    void RotateUpdateOrder()
    {
        var first = residents[0];
        residents.AsSpan(1).CopyTo(residents);
        residents[^1] = first;
    }

    void UpdatePositions()
    {
        foreach (var resident in residents)
        {
            resident.Self.Position = new Vector3(resident.Position, 0);
            resident.Self.SetActive(towerMain.IsInView(resident.Position.Y));
        }
    }

    void UpdateMove(TowerResident resident)
    {
        // UpdateFloorChange moves residents who are changing floors.
        if (resident.IsExclusive)
            return;

        if (resident.OnDrag)
            resident.Position = new Vector2(resident.Self.Position.X, resident.Self.Position.Y);
        if (!resident.IgnoresGravity)
            resident.Speed.Y -= gravity * Clock.Delta;
        resident.Position += resident.Speed * Clock.Delta;
    }

    /// <param name="overlapFraction">Fraction of the overlap by which the resident moves away from others.</param>
    void PushApart(TowerResident resident, float overlapFraction)
    {
        // Residents who are changing floors pass through the others.
        if (resident.IsExclusive)
            return;

        foreach (var other in residents)
        {
            if (other == resident || other.IsExclusive || !IsInSameRow(resident, other))
                continue;

            var offset = resident.Position - other.Position;
            if (resident.IsPushedSidewaysOnly)
                offset.Y = 0;
            float distance = offset.Length();
            if (distance >= 2 * CharaRadius)
                continue;

            // Residents pushed against a wall can end up at exactly the same position. Move them apart sideways.
            var direction = distance > 0 ? offset / distance : Vector2.UnitX;
            float overlap = (2 * CharaRadius) - distance;
            resident.Position += direction * overlap * overlapFraction;
        }
    }

    /// <summary>Keeps a resident between the walls, the ground and the ceiling of the floor.</summary>
    void UpdateWallCollision(TowerResident resident)
    {
        // Residents who are changing floors pass through the ceiling.
        if (resident.IsExclusive)
            return;

        float ground = GetStandingY(resident);
        float ceiling = (towerMain.FloorHeight * (resident.Floor + 1)) - CharaRadius;
        resident.HasHitWall = Math.Abs(resident.Position.X) > MaxX;
        resident.Position.X = Math.Clamp(resident.Position.X, -MaxX, MaxX);
        resident.Position.Y = Math.Min(resident.Position.Y, ceiling);

        resident.OnFloor = resident.Position.Y < ground;
        if (!resident.OnFloor)
            return;

        resident.Speed.Y = 0;
        resident.Position.Y = ground;
    }

    static void UpdateTimers(TowerResident resident)
    {
        if (CountDown(ref resident.SpeechTimer))
        {
            resident.Serif.SetActive(false);
            resident.Point.SetActive(false);
        }

        if (CountDown(ref resident.EmotionTimer))
            resident.Emotion.Self.SetActive(false);

        if (CountDown(ref resident.TapTimer))
            resident.TapCount = 0;
    }

    /// <summary>Counts down a timer. Returns true if the timer ends in this frame.</summary>
    static bool CountDown(ref float timer)
    {
        if (timer <= 0)
            return false;
        timer -= Clock.Delta;
        return timer <= 0;
    }

    // Touch input

    bool IgnoresTouch(TowerResident resident)
    {
        bool isChangingFloor = resident.IsExclusive;
        return IsTouchBlocked || isChangingFloor;
    }

    public void OnClickCharaPiece(TowerResident resident)
    {
        if (IgnoresTouch(resident))
            return;

        if (resident.CanBeLiked)
        {
            ChangeAction(resident, ActionT.GetPoint);
            return;
        }

        resident.TapTimer = TapIntervalTime;
        resident.TapCount++;
        if (resident.TapCount < MoveTapCnt)
        {
            ChangeAction(resident, ActionT.NormalTap);
            return;
        }

        resident.TapCount = 0;
        ChangeAction(resident, ActionT.MoveFloor);
    }

    public void OnDragStart(TowerResident resident)
    {
        if (IgnoresTouch(resident))
            return;
        ChangeAction(resident, ActionT.Drag);
        // Set this now rather than when the action starts, because a quick drag may be over by then.
        resident.OnDrag = true;
    }

    public void OnDragEnd(TowerResident resident) => resident.OnDrag = false;
}

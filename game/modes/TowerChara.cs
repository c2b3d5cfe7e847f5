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
    /// Number of rows on a floor: the ground and two benches. On crowded floors, this keeps residents from covering
    /// each other.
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

    /// <summary>Height of the ground above the lower edge of its floor.</summary>
    public float FloorHeight = 20;

    /// <summary>Distance from the ground to the first bench, and from there to the second.</summary>
    public float BenchHeight = 84;

    /// <summary>Chances in percent that a resident lives on each floor, starting with the top floor.</summary>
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

    TowerResident[] charas = [];
    TowerMain towerMain;
    float gravity;

    protected override void OnCreate() => towerMain = Get<TowerMain>();

    /// <summary>Returns random residents for players who aren't logged in.</summary>
    public List<TowerCharacterInfo> CreateSamples() =>
        [.. Enumerable.Range(0, DebugCharaCnt).Select(static _ => new TowerCharacterInfo { characterId = $"chr_{kx_u.Rand(1, 25):0000}" })];

    public void MakeChara(List<TowerCharacterInfo> infos)
    {
        CharaBase.Self.SetActive(infos.Count > 0);
        CharaBase.Emotion.Prepare();
        gravity = 2 * (TowerMain.GetMasterTowerConfig()?.action_gravity ?? 1200);
        ReadActions();
        if (infos.Count == 0)
            return;
        for (int i = 1; i < infos.Count; i++)
            CharaBase.Self.Clone().SetParent(CharaBase.Self.Parent);
        charas = [.. CharaBase.Self.Parent.Children.Select(static place => place.Get<TowerResident>())];
        int[] floors = ChooseFloors(infos.Count);
        for (int i = 0; i < charas.Length; i++)
        {
            charas[i].SetCharacter(infos[i]);
            RaiseDepth(charas[i].Self, i + ((Rows - 1) * charas.Length));
            // Draw speech bubbles and hearts in front of all residents.
            foreach (var part in (SceneObject[])[charas[i].Serif, charas[i].Point, charas[i].Heart])
                RaiseDepth(part, Rows * charas.Length);
            MoveToFloor(charas[i], floors[i]);
            charas[i].Position = new Vector2(FindFreeX(charas[i]), GetStandingHeight(charas[i]));
        }
        UpdateSizes();
        UpdatePositions();
    }

    void UpdateSizes()
    {
        foreach (var chara in charas)
            chara.SetSize(charas.Count(other => other.Floor == chara.Floor) > CrowdSize ? CrowdScale : 1);
    }

    static void RaiseDepth(SceneObject part, int steps)
    {
        foreach (var widget in part.GetAll<Widget>(includeHidden: true))
            widget.Depth += DEPTH_GAP * steps;
    }

    /// <summary>
    /// Moves a resident to a floor, into the first row that has space. If all rows are full, picks the one with the
    /// fewest residents.
    /// </summary>
    void MoveToFloor(TowerResident chara, int floor)
    {
        Span<int> counts = stackalloc int[Rows];
        foreach (var other in charas)
            if (other != chara && other.Floor == floor)
                counts[other.Bench]++;
        int row = 0;
        for (int i = 1; i < Rows && counts[row] >= RowCapacity; i++)
            if (counts[i] < counts[row])
                row = i;
        // Rows at the front are drawn over the rows behind them.
        RaiseDepth(chara.Self, (chara.Bench - row) * charas.Length);
        (chara.Floor, chara.Bench) = (floor, row);
        for (int i = 0; i < row; i++)
            towerMain.Floors[floor].Benches[i].SetActive(true);
    }

    /// <summary>Returns a random X position. If possible, it doesn't overlap with anyone in the same row.</summary>
    float FindFreeX(TowerResident chara)
    {
        int wall = (int)(FloorWidth - CharaRadius);
        for (float room = 2 * CharaRadius; ; room -= 2)
        {
            float x = kx_u.Rand(-wall, wall);
            if (!Array.Exists(charas, other => other != chara && IsInSameRow(other, chara) && Math.Abs(other.Position.X - x) < room))
                return x;
        }
    }

    static bool IsInSameRow(TowerResident one, TowerResident other) => one.Floor == other.Floor && one.Bench == other.Bench;

    /// <summary>
    /// Picks a floor for each resident, mostly near the top. Residents who don't fit anywhere else live on the top
    /// floor.
    /// </summary>
    int[] ChooseFloors(int count)
    {
        int top = towerMain.Info.Floor;
        int[] floors = new int[count], counts = new int[top + 1];
        for (int i = 0; i < count; i++)
        {
            int roll = kx_u.Rand(0, 99);
            for (int down = 0; down < FloorPutProb.Length && floors[i] == 0; down++)
            {
                if (roll < FloorPutProb[down])
                    TryFloor(i, top - down);
                else
                    roll -= FloorPutProb[down];
            }
        }
        for (int i = 0; i < count; i++)
        {
            for (int down = 0; down < FloorPutProb.Length && floors[i] == 0; down++)
                TryFloor(i, top - down);
            if (floors[i] == 0)
                floors[i] = top;
        }
        return floors;

        void TryFloor(int i, int floor)
        {
            if (floor < 1 || counts[floor] >= towerMain.FloorCharaMax)
                return;
            floors[i] = floor;
            counts[floor]++;
        }
    }

    float GetStandingHeight(TowerResident chara) =>
        (chara.Floor * towerMain.FloorHeight) + FloorHeight + (chara.Bench * BenchHeight) + CharaRadius;

    protected override void OnFrame()
    {
        if (charas.Length == 0)
            return;
        foreach (var chara in charas)
            UpdateAction(chara);
        foreach (var chara in charas)
            UpdateMove(chara);
        foreach (var chara in charas)
            UpdateTimers(chara);
        float push = Common.ReviseRateAdjust(CharaReviseRate, Clock.Delta);
        foreach (var chara in charas)
            PushApart(chara, push);
        foreach (var chara in charas)
            UpdateWallCollision(chara);
        UpdatePositions();
        RotateUpdateOrder();
    }

    /// <summary>Rotates the update order, so that no resident is always updated first.</summary>
    void RotateUpdateOrder()
    {
        var first = charas[0];
        charas.AsSpan(1).CopyTo(charas);
        charas[^1] = first;
    }

    void UpdatePositions()
    {
        foreach (var chara in charas)
        {
            chara.Self.Position = new Vector3(chara.Position, 0);
            chara.Self.SetActive(towerMain.IsInView(chara.Position.Y));
        }
    }

    void UpdateMove(TowerResident chara)
    {
        if (chara.IsExclusive)
            return;
        if (chara.OnDrag)
            chara.Position = new Vector2(chara.Self.Position.X, chara.Self.Position.Y);
        if (!chara.NoGravity)
            chara.Speed.Y -= gravity * Clock.Delta;
        chara.Position += chara.Speed * Clock.Delta;
    }

    void PushApart(TowerResident chara, float share)
    {
        if (chara.IsExclusive)
            return;
        foreach (var other in charas)
        {
            if (other == chara || other.IsExclusive || !IsInSameRow(chara, other))
                continue;
            var offset = chara.Position - other.Position;
            if (chara.IsPushedSidewaysOnly)
                offset.Y = 0;
            float distance = offset.Length();
            if (distance >= 2 * CharaRadius)
                continue;
            // Residents pushed against a wall can end up at exactly the same position. Move them apart sideways.
            var direction = distance > 0 ? offset / distance : Vector2.UnitX;
            chara.Position += direction * ((2 * CharaRadius) - distance) * share;
        }
    }

    void UpdateWallCollision(TowerResident chara)
    {
        if (chara.IsExclusive)
            return;
        float wall = FloorWidth - CharaRadius, ground = GetStandingHeight(chara);
        chara.HasHitWall = Math.Abs(chara.Position.X) > wall;
        chara.Position.X = Math.Clamp(chara.Position.X, -wall, wall);
        chara.Position.Y = Math.Min(chara.Position.Y, (towerMain.FloorHeight * (chara.Floor + 1)) - CharaRadius);
        chara.OnFloor = chara.Position.Y < ground;
        if (!chara.OnFloor)
            return;
        chara.Speed.Y = 0;
        chara.Position.Y = ground;
    }

    static void UpdateTimers(TowerResident chara)
    {
        if (chara.SerifTimer > 0 && (chara.SerifTimer -= Clock.Delta) <= 0)
        {
            chara.Serif.SetActive(false);
            chara.Point.SetActive(false);
        }
        if (chara.EmotionTimer > 0 && (chara.EmotionTimer -= Clock.Delta) <= 0)
            chara.Emotion.Self.SetActive(false);
        if (chara.TapTimer > 0 && (chara.TapTimer -= Clock.Delta) <= 0)
            chara.Taps = 0;
    }

    // Touch input

    public void OnClickCharaPiece(TowerResident chara)
    {
        if (towerMain.ExitScene || chara.IsExclusive)
            return;
        if (chara.CanBeLiked)
        {
            ChangeAction(chara, ActionT.GetPoint);
            return;
        }
        chara.TapTimer = TapIntervalTime;
        bool enough = ++chara.Taps >= MoveTapCnt;
        if (enough)
            chara.Taps = 0;
        ChangeAction(chara, enough ? ActionT.MoveFloor : ActionT.NormalTap);
    }

    public void OnDragStart(TowerResident chara)
    {
        if (towerMain.ExitScene || chara.IsExclusive)
            return;
        ChangeAction(chara, ActionT.Drag);
        // Set this now rather than when the action starts, because a quick drag may be over by then.
        chara.OnDrag = true;
    }

    public void OnDragEnd(TowerResident chara) => chara.OnDrag = false;
}

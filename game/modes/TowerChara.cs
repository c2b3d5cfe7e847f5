using System.Numerics;
using net;

namespace Velmira;

/// <summary>
/// Those who live in the tower: where they are, how they fall and push one another, and what touches do to them. What they
/// do by themselves is in TowerChara.Actions.cs.
/// </summary>
public partial class TowerChara : Component
{
    const int DEPTH_GAP = 10;

    /// <summary>The ground of a floor and two benches, so that a finger reaches everybody.</summary>
    const int Rows = 3;

    /// <summary>So many stand in a row before the next one begins.</summary>
    const int RowMax = 4;

    /// <summary>With more on one floor the faces get smaller, so that its room is still seen.</summary>
    const int Crowd = 8;

    const float SizeInCrowd = 0.8f;

    /// <summary>The first one; the others are copies.</summary>
    public TowerResident CharaBase;
    public float CharaRadius = 54;

    /// <summary>Half of it.</summary>
    public float FloorWidth = 210;

    /// <summary>From a floor's lower edge to where one stands.</summary>
    public float FloorHeight = 20;

    /// <summary>From the ground to the first bench, and to the next.</summary>
    public float BenchHeight = 84;

    /// <summary>Percent who live on the top floor, on the one below it, and so on.</summary>
    public int[] FloorPutProb = [];

    /// <summary>How much of an overlap goes in a frame.</summary>
    public float CharaReviseRate = 0.05f;

    public float SerifDspTime = 1;
    public float EmotionDspTime = 1;

    /// <summary>So many quick taps send somebody to another floor.</summary>
    public int MoveTapCnt = 5;
    public float TapIntervalTime = 0.5f;
    public float MoveFloorTime = 0.8f;

    /// <summary>How many live here without a login.</summary>
    public int DebugCharaCnt = 3;

    TowerResident[] charas = [];
    TowerMain towerMain;
    float gravity;

    protected override void OnCreate() => towerMain = Get<TowerMain>();

    /// <summary>Who lives here without a login: anybody.</summary>
    public List<TowerCharacterInfo> Samples() =>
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
            charas[i].MoveIn(infos[i]);
            Raise(charas[i].Self, i + ((Rows - 1) * charas.Length));
            // What belongs to one is seen above the heads of all.
            foreach (var part in (SceneObject[])[charas[i].Serif, charas[i].Point, charas[i].Heart])
                Raise(part, Rows * charas.Length);
            Settle(charas[i], floors[i]);
            charas[i].Position = new Vector2(FreePlace(charas[i]), StandingHeight(charas[i]));
        }
        SizeAll();
        PlaceAll();
    }

    void SizeAll()
    {
        foreach (var chara in charas)
            chara.SetSize(charas.Count(other => other.Floor == chara.Floor) > Crowd ? SizeInCrowd : 1);
    }

    static void Raise(SceneObject part, int steps)
    {
        foreach (var widget in part.GetAll<Widget>(true))
            widget.Depth += DEPTH_GAP * steps;
    }

    /// <summary>Gives somebody a row of a floor: the first with room, else the emptiest.</summary>
    void Settle(TowerResident chara, int floor)
    {
        Span<int> lodgers = stackalloc int[Rows];
        foreach (var other in charas)
            if (other != chara && other.Floor == floor)
                lodgers[other.Bench]++;
        int row = 0;
        for (int i = 1; i < Rows && lodgers[row] >= RowMax; i++)
            if (lodgers[i] < lodgers[row])
                row = i;
        // The rows in front cover those behind.
        Raise(chara.Self, (chara.Bench - row) * charas.Length);
        (chara.Floor, chara.Bench) = (floor, row);
        for (int i = 0; i < row; i++)
            towerMain.Floors[floor].Benches[i].SetActive(true);
    }

    /// <summary>Between the walls, and if possible beside the others of the row.</summary>
    float FreePlace(TowerResident chara)
    {
        int wall = (int)(FloorWidth - CharaRadius);
        for (float room = 2 * CharaRadius; ; room -= 2)
        {
            float x = kx_u.Rand(-wall, wall);
            if (!Array.Exists(charas, other => other != chara && IsInRow(other, chara) && Math.Abs(other.Position.X - x) < room))
                return x;
        }
    }

    static bool IsInRow(TowerResident one, TowerResident other) => one.Floor == other.Floor && one.Bench == other.Bench;

    /// <summary>Most live near the top, few on one floor; who finds no room lives on the top floor.</summary>
    int[] ChooseFloors(int count)
    {
        int top = towerMain.Info.Floor;
        int[] floors = new int[count], lodgers = new int[top + 1];
        for (int i = 0; i < count; i++)
        {
            int chance = kx_u.Rand(0, 99);
            for (int down = 0; down < FloorPutProb.Length && floors[i] == 0; down++)
            {
                if (chance < FloorPutProb[down])
                    TryFloor(i, top - down);
                else
                    chance -= FloorPutProb[down];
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
            if (floor < 1 || lodgers[floor] >= towerMain.FloorCharaMax)
                return;
            floors[i] = floor;
            lodgers[floor]++;
        }
    }

    float StandingHeight(TowerResident chara) =>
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
            Push(chara, push);
        foreach (var chara in charas)
            UpdateWallCollision(chara);
        PlaceAll();
        LetNextBegin();
    }

    /// <summary>Everybody comes first in turn.</summary>
    void LetNextBegin()
    {
        var first = charas[0];
        charas.AsSpan(1).CopyTo(charas);
        charas[^1] = first;
    }

    void PlaceAll()
    {
        foreach (var chara in charas)
        {
            chara.Self.Position = new Vector3(chara.Position, 0);
            chara.Self.SetActive(towerMain.IsNear(chara.Position.Y));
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

    void Push(TowerResident chara, float share)
    {
        if (chara.IsExclusive)
            return;
        foreach (var other in charas)
        {
            if (other == chara || other.IsExclusive || !IsInRow(chara, other))
                continue;
            var way = chara.Position - other.Position;
            if (chara.PushedSidewaysOnly)
                way.Y = 0;
            float distance = way.Length();
            if (distance >= 2 * CharaRadius)
                continue;
            // A wall may have brought them to one and the same spot: there they part, too.
            var direction = distance > 0 ? way / distance : Vector2.UnitX;
            chara.Position += direction * ((2 * CharaRadius) - distance) * share;
        }
    }

    void UpdateWallCollision(TowerResident chara)
    {
        if (chara.IsExclusive)
            return;
        float wall = FloorWidth - CharaRadius, ground = StandingHeight(chara);
        chara.HitWall = Math.Abs(chara.Position.X) > wall;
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

    // Touches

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
        // Already here: a quick finger is gone before the action begins.
        chara.OnDrag = true;
    }

    public void OnDragEnd(TowerResident chara) => chara.OnDrag = false;
}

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

    public SceneObject CharaBase;
    public float CharaRadius = 54;

    /// <summary>Half of it.</summary>
    public float FloorWidth = 210;

    /// <summary>From a floor's lower edge to where one stands.</summary>
    public float FloorHeight = 20;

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

    readonly List<TowerResident> charas = [];
    TowerMain towerMain;
    int UpdateOrder;
    float gravity;

    protected override void OnCreate() => towerMain = Get<TowerMain>();

    public void MakeChara(List<TowerCharacterInfo> infos)
    {
        CharaBase.SetActive(infos.Count > 0);
        CharaBase.FindChild("Emotion").Get<Sprite>().Prepare();
        gravity = 2 * (TowerMain.GetMasterTowerConfig()?.action_gravity ?? 1200);
        ReadActions();
        int[] places = ChooseFloors(infos.Count);
        for (int i = 0; i < infos.Count; i++)
        {
            var place = i == 0 ? CharaBase : CharaBase.Clone();
            if (i > 0)
                place.SetParent(CharaBase.Parent);
            place.Name = infos[i].characterId;
            charas.Add(new TowerResident(place, infos[i])
            {
                Floor = places[i], Position = new Vector2(kx_u.Rand(-200, 199), StandingHeight(places[i])),
            });
        }
        for (int i = 0; i < charas.Count; i++)
        {
            Raise(charas[i].Trans, i);
            // What one says is read above the heads of all.
            Raise(charas[i].Serif, charas.Count);
            Raise(charas[i].Point, charas.Count);
        }
        PlaceAll();
    }

    static void Raise(SceneObject part, int steps)
    {
        foreach (var widget in part.GetAll<Widget>(true))
            widget.Depth += DEPTH_GAP * steps;
    }

    /// <summary>Most live near the top, few on one floor; who finds no room lives on the top floor.</summary>
    int[] ChooseFloors(int count)
    {
        int top = towerMain.Info.Floor;
        int[] floors = new int[count], lodgers = new int[top + 1];
        for (int i = 0; i < count; i++)
        {
            int chance = kx_u.Rand(0, 99), down = 0;
            while (down < FloorPutProb.Length && chance >= FloorPutProb[down])
                chance -= FloorPutProb[down++];
            floors[i] = Free(down) ?? Free(0) ?? top;
            lodgers[floors[i]]++;
        }
        return floors;

        int? Free(int down)
        {
            for (; down < FloorPutProb.Length && top - down >= 1; down++)
                if (lodgers[top - down] < towerMain.FloorCharaMax)
                    return top - down;
            return null;
        }
    }

    float StandingHeight(int floor) => (floor * towerMain.FloorHeight) + FloorHeight + CharaRadius;

    protected override void OnFrame()
    {
        if (charas.Count == 0)
            return;
        // Everybody comes first in turn.
        for (int i = 0; i < charas.Count; i++)
            UpdateAction(charas[(i + UpdateOrder) % charas.Count]);
        float push = Common.ReviseRateAdjust(CharaReviseRate, Clock.Delta);
        for (int i = 0; i < charas.Count; i++)
        {
            var chara = charas[(i + UpdateOrder) % charas.Count];
            UpdateTimers(chara);
            if (chara.IsExclusive)
                continue;
            if (chara.OnDrag)
                chara.Position = new Vector2(chara.Trans.Position.X, chara.Trans.Position.Y);
            UpdateMove(chara);
            Push(chara, push);
            UpdateWallCollision(chara);
        }
        UpdateOrder = (UpdateOrder + 1) % charas.Count;
        PlaceAll();
    }

    void PlaceAll()
    {
        foreach (var chara in charas)
        {
            chara.Trans.Position = new Vector3(chara.Position, 0);
            chara.Trans.SetActive(towerMain.IsNear(chara.Position.Y));
        }
    }

    void UpdateMove(TowerResident chara)
    {
        if (!chara.NoGravity)
            chara.Speed.Y -= gravity * Clock.Delta;
        chara.Position += chara.Speed * Clock.Delta;
    }

    void Push(TowerResident chara, float share)
    {
        foreach (var other in charas)
        {
            if (other == chara || other.IsExclusive || other.Floor != chara.Floor)
                continue;
            var way = chara.Position - other.Position;
            if (chara.PushedSidewaysOnly)
                way.Y = 0;
            float distance = way.Length();
            if (distance >= 2 * CharaRadius)
                continue;
            var direction = distance > 0 ? way / distance : chara.PushedSidewaysOnly ? Vector2.UnitX : Vector2.Zero;
            chara.Position += direction * ((2 * CharaRadius) - distance) * share;
        }
    }

    void UpdateWallCollision(TowerResident chara)
    {
        float wall = FloorWidth - CharaRadius, ground = StandingHeight(chara.Floor);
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
            chara.Emotion.SetActive(false);
        if (chara.TapTimer > 0 && (chara.TapTimer -= Clock.Delta) <= 0)
            chara.Taps = 0;
    }

    // Touches

    TowerResident Of(SceneObject place) => charas[place.Index];

    public void OnClickCharaPiece(SceneObject place)
    {
        var chara = Of(place);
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

    public void OnDragStart(SceneObject place)
    {
        var chara = Of(place);
        if (towerMain.ExitScene || chara.IsExclusive)
            return;
        ChangeAction(chara, ActionT.Drag);
        // Already here: a quick finger is gone before the action begins.
        chara.OnDrag = true;
    }

    public void OnDragEnd(SceneObject place) => Of(place).OnDrag = false;
}

using System.Numerics;
using net;

namespace Velmira;

/// <summary>Somebody who lives in the tower, with all that the present action needs.</summary>
public sealed class TowerResident : Component
{
    /// <summary>Pictures of a face, by number.</summary>
    public enum FaceT
    {
        None,
        Normal,
        Shock,
        Weak,
        Smile,
        Wink,
    }

    /// <summary>Face, heart and nightcap.</summary>
    public SceneObject Body = null!;

    public Sprite Picture = null!, Emotion = null!;
    public SceneObject Serif = null!, Point = null!, Heart = null!, Sleep = null!;
    public Label SerifText = null!, PointText = null!;

    public int Floor;

    /// <summary>Where on the floor: 0 is the ground, then come the benches.</summary>
    public int Bench;

    public Vector2 Position, Speed;
    public bool OnFloor = true, HitWall, OnDrag;

    /// <summary>Changes floors, and meets nobody on the way.</summary>
    public bool IsExclusive;

    public bool NoGravity, PushedSidewaysOnly;

    public TowerChara.ActionT Action;
    public int Step, Count;
    public float Timer, Turned, Limit, Wave;

    /// <summary>Degrees a second, about the upright axis while it winks, of its wave while it wobbles.</summary>
    public float Spin;

    public MasterTowerActionLottery? Row;

    /// <summary>What a group has in common: a direction, and when each of them begins.</summary>
    public bool GroupDirection;
    public float GroupDelay;

    public float SerifTimer, EmotionTimer, TapTimer;
    public int Taps;

    string[] faces = [];

    public TowerCharacterInfo Info { get; private set; } = new();

    public int IdNum { get; private set; }

    public FaceT Face { get; private set; } = FaceT.Normal;

    /// <summary>A heart has not been given today.</summary>
    public bool CanBeLiked => Info.state is 1 or 3;

    public Vector3 Angles { get => Picture.Self.Angles; set => Picture.Self.Angles = value; }

    public void MoveIn(TowerCharacterInfo info)
    {
        Info = info;
        Self.Name = info.characterId;
        IdNum = CharacterCardData.GetCharaNumber(info.characterId);
        faces = [.. Enumerable.Range(0, 6).Select(face => CharacterPiece.Instance.GetSpriteName(IdNum, Math.Max(face, 1)))];
        CharacterPiece.Instance.SetupSprite(Picture, IdNum, 1, "");
        foreach (var bubble in (SceneObject[])[Serif, Point, Emotion.Self, Sleep])
            bubble.SetActive(false);
        Heart.SetActive(CanBeLiked);
    }

    public void SetFace(FaceT face)
    {
        Face = face;
        Picture.SpriteName = faces[(int)face];
    }

    /// <summary>1 is the usual size. Whoever is smaller stands as low, and is tapped as easily.</summary>
    public void SetSize(float size)
    {
        Body.Scale = new Vector3(size, size, 1);
        Body.Position = new Vector3(0, -Picture.Height / 2f * (1 - size), 0);
    }

    /// <summary>Turns about the feet or about the middle.</summary>
    public void StandOnFeet(bool on)
    {
        float half = on ? Picture.Height / 2f : 0;
        Picture.Pivot = on ? Pivot.Bottom : Pivot.Center;
        Picture.Self.Position = Picture.Self.Position with { Y = -half };
    }
}

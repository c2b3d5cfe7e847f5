using System.Numerics;
using net;

namespace Velmira;

/// <summary>Somebody who lives in the tower, with all that the present action needs.</summary>
public sealed class TowerResident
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

    readonly string[] faces;
    readonly Sprite picture;

    public TowerResident(SceneObject place, TowerCharacterInfo info)
    {
        (Trans, Info) = (place, info);
        IdNum = CharacterCardData.GetCharaNumber(info.characterId);
        picture = place.FindChild("Sprite").Get<Sprite>();
        faces = [.. Enumerable.Range(0, 6).Select(face => CharacterPiece.Instance.GetSpriteName(IdNum, Math.Max(face, 1)))];
        (Serif, Point, Emotion) = (place.FindChild("Serif"), place.FindChild("Point"), place.FindChild("Emotion"));
        (Heart, Sleep) = (place.FindChild("Heart"), place.FindChild("Sleep"));
        CharacterPiece.Instance.SetupSprite(picture, IdNum, 1, "");
        foreach (var bubble in (SceneObject[])[Serif, Point, Emotion, Sleep])
            bubble.SetActive(false);
        Heart.SetActive(CanBeLiked);
    }

    public SceneObject Trans { get; }
    public TowerCharacterInfo Info { get; }
    public int IdNum { get; }
    public SceneObject Serif { get; }
    public SceneObject Point { get; }
    public SceneObject Emotion { get; }
    public SceneObject Heart { get; }
    public SceneObject Sleep { get; }

    public int Floor;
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

    public FaceT Face { get; private set; } = FaceT.Normal;

    /// <summary>A heart has not been given today.</summary>
    public bool CanBeLiked => Info.state is 1 or 3;

    public Vector3 Angles { get => picture.Self.Angles; set => picture.Self.Angles = value; }

    public void SetFace(FaceT face)
    {
        Face = face;
        picture.SpriteName = faces[(int)face];
    }

    /// <summary>Turns about the feet or about the middle.</summary>
    public void StandOnFeet(bool on)
    {
        float half = on ? picture.Height / 2f : 0;
        picture.Pivot = on ? Pivot.Bottom : Pivot.Center;
        picture.Self.Position = picture.Self.Position with { Y = -half };
    }
}

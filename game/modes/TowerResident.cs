using System.Numerics;
using net;

namespace Velmira;

/// <summary>A resident of the tower, with the state of the current action.</summary>
public sealed class TowerResident : Component
{
    /// <summary>Facial expressions, in the order of their sprite numbers.</summary>
    public enum FaceT
    {
        None,
        Normal,
        Shock,
        Weak,
        Smile,
        Wink,
    }

    public enum ActionStep
    {
        NotStarted,
        Started,

        /// <summary>Used by the action in which the residents spin one after another.</summary>
        Spinning,
    }

    /// <summary>Parent of the face, the heart and the nightcap.</summary>
    public SceneObject Body = null!;

    public Sprite Picture = null!, Emotion = null!;
    public SceneObject Serif = null!, Point = null!, Heart = null!, Sleep = null!;
    public Label SerifText = null!, PointText = null!;

    public int Floor;

    /// <summary>Row on the floor: 0 for the ground, 1 and 2 for the benches.</summary>
    public int Row;

    public Vector2 Position, Speed;
    public bool OnFloor = true, HasHitWall, OnDrag;

    /// <summary>
    /// Whether the resident is moving to another floor. This disables gravity, collisions and touch input for the
    /// resident.
    /// </summary>
    public bool IsExclusive;

    public bool IgnoresGravity, IsPushedSidewaysOnly;

    public TowerChara.ActionT Action;

    public ActionStep Step;

    /// <summary>Number of swings or rolls that the resident has completed in the current action.</summary>
    public int CompletedMoves;

    /// <summary>Number of jumps or spins left in the current action.</summary>
    public int RemainingMoves;

    /// <summary>Time until the next step of the action, in seconds.</summary>
    public float Timer;

    /// <summary>Speed of the rotation, in degrees per second.</summary>
    public float SpinSpeed;

    /// <summary>How far the resident has turned in the current swing or spin, in degrees.</summary>
    public float RotatedAngle;

    /// <summary>Angle of a full swing, in degrees.</summary>
    public float SwingAngle;

    // Vertical movement while wobbling: a sine wave with a phase in degrees, a frequency in degrees per second, and a
    // maximum speed.
    public float WavePhase, WaveFrequency, WaveSpeed;

    /// <summary>Height at which a move to another floor ends.</summary>
    public float TargetHeight;

    /// <summary>Settings of the current action.</summary>
    public MasterTowerActionLottery? Settings;

    /// <summary>Whether the resident's group rolls to the left first.</summary>
    public bool StartsRollingLeft;

    /// <summary>Delay before this resident joins a group action, in seconds.</summary>
    public float GroupDelay;

    public float SpeechTimer, EmotionTimer, TapTimer;
    public int TapCount;

    string[] faces = [];

    public TowerCharacterInfo Info { get; private set; } = new();

    public int IdNum { get; private set; }

    public FaceT Face { get; private set; } = FaceT.Normal;

    /// <summary>Whether the player can still give this resident a heart today.</summary>
    public bool CanBeLiked => Info.state is TowerResidentState.CanBeLiked or TowerResidentState.GuestCanBeLiked;

    public Vector3 Angles { get => Picture.Self.Angles; set => Picture.Self.Angles = value; }

    public void SetCharacter(TowerCharacterInfo info)
    {
        Info = info;
        Self.Name = info.characterId;
        IdNum = CharacterCardData.GetCharaNumber(info.characterId);
        faces = [.. Enum.GetValues<FaceT>().Select(GetFaceSprite)];
        CharacterPiece.Instance.SetupSprite(Picture, IdNum, (int)FaceT.Normal, ext: "");

        foreach (var bubble in (SceneObject[])[Serif, Point, Emotion.Self, Sleep])
            bubble.SetActive(false);
        Heart.SetActive(CanBeLiked);
    }

    string GetFaceSprite(FaceT face)
    {
        // There is no sprite for FaceT.None.
        var availableFace = face == FaceT.None ? FaceT.Normal : face;
        return CharacterPiece.Instance.GetSpriteName(IdNum, (int)availableFace);
    }

    public void SetFace(FaceT face)
    {
        Face = face;
        Picture.SpriteName = faces[(int)face];
    }

    /// <summary>
    /// Scales the body, keeping its feet in place; 1 is the normal size. The area that reacts to taps stays the same.
    /// </summary>
    public void SetSize(float size)
    {
        Body.Scale = new Vector3(size, size, 1);
        Body.Position = new Vector3(0, -Picture.Height / 2f * (1 - size), 0);
    }

    /// <summary>Sets the sprite's pivot to the resident's feet or to the center of the sprite.</summary>
    public void SetPivotAtFeet(bool isAtFeet)
    {
        Picture.Pivot = isAtFeet ? Pivot.Bottom : Pivot.Center;
        float pivotHeight = isAtFeet ? -Picture.Height / 2f : 0;
        Picture.Self.Position = Picture.Self.Position with { Y = pivotHeight };
    }
}

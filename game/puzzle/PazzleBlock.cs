namespace Velmira;

/// <summary>A piece of the puzzle board.</summary>
public class PazzleBlock : Component
{
    /// <summary>The seven colours, then the pieces that are no idols.</summary>
    public enum BlockType
    {
        LOVELY, POP, COOL, PREMIUM, NATURAL, CEREBU, NOUGHT, BOMB, PRESENT, MD, VALUE,
    }

    public enum CharaFaceType
    {
        NONE, NORMAL, SHOCK, WEAK, SMILE, WINK, VALUE,
    }

    [Flags]
    public enum BlockTraceDir
    {
        NONE = 0, UP = 1, DOWN = 2, RIGHT = 4, RIGHT_UP = 5, RIGHT_DOWN = 6, LEFT = 8, LEFT_UP = 9, LEFT_DOWN = 10,
    }

    public const int NORMAL_BLOCK_COUNT = 7;

    public Sprite SpriteChara, SpriteItem, SpriteGuide, SpriteLine, SpriteSelect, SpriteHint, SpriteTraceBg;
    public SceneObject TransformHint;

    /// <summary>By the rank of the note that the chain would make.</summary>
    public string[] TraceBgSpriteName = [];

    /// <summary>The stage-drama piece during a fever.</summary>
    public Color MDDisableColor = new(0, 0, 0);

    /// <summary>On the board, not waiting above it.</summary>
    public bool IsActive { get; private set; }

    public int Px { get; private set; }

    public int Py { get; private set; }

    public PazzleBlockData Data { get; } = new();

    public PazzleTelopBox ItemBox { get; } = new(PazzleItem.ItemType.TENSION_UP, 0);
}

namespace Velmira;

/// <summary>A piece that can be drawn.</summary>
public class PazzleBlockLotData
{
    public PazzleBlock.BlockType Type;
    public int CharaType;

    /// <summary>The share of the draws.</summary>
    public int Lot;

    /// <summary>Seconds for which it is not drawn.</summary>
    public float InvalidSec;

    public Action? InvalidEndCallback;

    public PazzleBlockLotData(int chara_type, int lot) => (Type, CharaType, Lot) = (GetBlockType(chara_type), chara_type, lot);

    /// <summary>The colour of a character's pieces.</summary>
    public static PazzleBlock.BlockType GetBlockType(int chara_type) =>
        WebMasterData.Instance != null && WebMasterData.Instance.IsRecv && CharacterData.Instance != null
            ? CharacterData.Instance.GetCharaBlockType(chara_type)
            : (PazzleBlock.BlockType)kx_u.Repeat(chara_type, 0, (int)PazzleBlock.BlockType.NOUGHT);
}

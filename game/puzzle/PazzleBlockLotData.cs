namespace Velmira;

/// <summary>A kind of piece that <see cref="PazzleBlockLot"/> can pick.</summary>
public class PazzleBlockLotData
{
    public PazzleBlock.BlockType Type;
    public int CharaType;

    /// <summary>Weight for the random choice. Pieces with a higher weight are picked more often.</summary>
    public int Lot;

    /// <summary>Time until the piece can be picked again, in seconds. 0 if it isn't excluded.</summary>
    public float InvalidSec;

    /// <summary>Called when the piece can be picked again.</summary>
    public Action? InvalidEndCallback;

    public PazzleBlockLotData(int chara_type, int lot)
    {
        Type = GetBlockType(chara_type);
        CharaType = chara_type;
        Lot = lot;
    }

    /// <summary>Returns the color of a character's pieces.</summary>
    public static PazzleBlock.BlockType GetBlockType(int chara_type)
    {
        bool hasMasterData = WebMasterData.Instance != null && WebMasterData.Instance.IsRecv;
        if (hasMasterData && CharacterData.Instance != null)
            return CharacterData.Instance.GetCharaBlockType(chara_type);
        return (PazzleBlock.BlockType)kx_u.Repeat(chara_type, 0, (int)PazzleBlock.BlockType.NOUGHT);
    }
}

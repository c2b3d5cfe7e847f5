namespace Velmira;

/// <summary>A piece that <see cref="PazzleBlockLot"/> can pick.</summary>
public class PazzleBlockLotData
{
    public PazzleBlock.BlockType Type;
    public int CharaType;

    /// <summary>Weight of the piece in the draw.</summary>
    public int Lot;

    /// <summary>Time left during which the piece is excluded, in seconds.</summary>
    public float InvalidSec;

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

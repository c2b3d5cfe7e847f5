using System.Numerics;

namespace Velmira;

/// <summary>The puzzle board.</summary>
public partial class PazzleBlockRoot : Component
{
    /// <summary>Erased pieces of one character.</summary>
    public class ErasePieceT
    {
        /// <summary>0 while the record is free.</summary>
        public int CharaType;

        public int Cnt;
    }

    public const int ERASE_PIECE_CNT = 16;

    /// <summary>Seconds before the hint shows.</summary>
    public float HintDispSec = 3;

    public ErasePieceT[] ErasePiece = new ErasePieceT[ERASE_PIECE_CNT];
    public int ErasePieceCnt, BornBombGoldCnt, BornBombRainbowCnt, FeverCount;

    /// <summary>Seconds until the hint shows; 0 while it does not.</summary>
    public float hintSec;

    /// <summary>The row that the refill brings in next, counted from 1; 0 when all are there.</summary>
    public int m_fall_line_y;

    /// <summary>Shortest chain.</summary>
    public int m_block_erase_min = 2;

    /// <summary>Shortest chain that leaves a note.</summary>
    public int BlockEraseBomb = 5;

    public float m_fever_start_sec = 10;

    /// <summary>Seconds of fever left.</summary>
    public float feverSec;

    /// <summary>Seconds until the next note goes off; 0 while none does.</summary>
    public float bombEraseSec;

    public bool IsTouchInvalid, reqMDBorn, createdMD;

    /// <summary>All pieces of the board; where each one is tells the piece itself.</summary>
    public PazzleBlock[] MainBlock { get; private set; } = [];

    /// <summary>A downloaded atlas for everything that is no idol.</summary>
    public SceneObject? PieceAtlasAB;

    public int BlockEraseMin => m_block_erase_min;

    public float FeverStartSec => m_fever_start_sec;

    public int BlockLineX = 7, BlockLineY = 6;

    public void LoadPieceAtlasAB()
    {
    }

    public void Release()
    {
    }

    public void Init(int block_top_y, int block_x, int block_y, int erase_min)
    {
    }

    public void InitBlock(int block_x, int block_y, int block_top_y)
    {
    }

    public void StartGame() => hintSec = HintDispSec;

    public void FinishGame()
    {
    }

    /// <summary>Once a frame, after the clock.</summary>
    public void UpdateSub()
    {
    }

    public bool IsFever() => feverSec > 0;

    public bool IsBombErase() => bombEraseSec > 0;

    /// <summary>Rows are still to come in.</summary>
    public bool IsBlockFall() => m_fall_line_y > 0;

    public PazzleBlock? GetBlock(int px, int py) => null;

    public void ChangeEraseMin(int val) => m_block_erase_min = val;

    public void SetFeverStartSec(float sec) => m_fever_start_sec = sec;

    /// <summary>The picture of a present, by its <see cref="PazzleItem.ItemType"/>.</summary>
    public string GetItemSpriteName(int item_type) => "";

    /// <summary>The player's finger is on a piece, or traces.</summary>
    public bool IsTouchBlock() => false;

    public int GetBlockEraseMin() => m_block_erase_min;

    /// <summary>Makes shorter chains count for a while.</summary>
    public void SetBlockEraseMin(int min, float sec, Action? func)
    {
    }

    /// <summary>Lets the next chains take all their neighbours with them.</summary>
    public void SetGirthCnt(int cnt, Action? func)
    {
    }

    public int GetBombChangeRank(int trace_cnt) => -1;

    public void StartFever(bool play_cutin)
    {
    }

    /// <summary>Whether the stage-drama piece is still to be asked for.</summary>
    public bool IsMdBornCheck() => !createdMD && !reqMDBorn;

    public void ReqBlockMdBorn()
    {
    }

    public void OffHintGuide()
    {
    }
}

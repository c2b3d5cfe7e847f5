namespace Velmira;

/// <summary>A bonus that a card gives for the puzzle pieces of one character.</summary>
public class CharacterFriendData
{
    /// <summary>ID of the character on the piece.</summary>
    public int PieceId;

    /// <summary>Bonus in percent at the card's current level.</summary>
    public int Level;

    public int LevelMin;
    public int LevelMax;

    /// <summary>Whether the bonus is increased by the stage's special attack.</summary>
    public bool IsSpAtk;

    /// <summary>Whether the bonus is increased by a friend ticket.</summary>
    public bool IsBondslip;

    public CharacterFriendData()
    {
    }

    public CharacterFriendData(int piece, int level)
    {
        PieceId = piece;
        Level = level;
    }

    public void Setup(int min, int max)
    {
        LevelMin = min;
        LevelMax = max;
    }

    public void UpdateLevel(int lv, int lv_max) => Level = CharacterCardData.GetFriendLevel(lv, lv_max, LevelMin, LevelMax);
}

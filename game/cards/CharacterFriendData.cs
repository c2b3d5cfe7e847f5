namespace Velmira;

/// <summary>The bonus that a card gives to one character's puzzle pieces.</summary>
public class CharacterFriendData
{
    /// <summary>Character number of the piece.</summary>
    public int PieceId;

    /// <summary>Percent at the card's present level.</summary>
    public int Level;

    public int LevelMin;
    public int LevelMax;

    /// <summary>Raised by a special attack of the stage.</summary>
    public bool IsSpAtk;

    /// <summary>Raised by the friend ticket that the card carries.</summary>
    public bool IsBondslip;

    public CharacterFriendData()
    {
    }

    public CharacterFriendData(int piece, int level) => (PieceId, Level) = (piece, level);

    public void Setup(int min, int max) => (LevelMin, LevelMax) = (min, max);

    public void UpdateLevel(int lv, int lv_max) => Level = CharacterCardData.GetFriendLevel(lv, lv_max, LevelMin, LevelMax);
}

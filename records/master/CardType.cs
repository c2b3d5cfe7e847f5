namespace net;

/// <summary>Values of <see cref="MasterCard.card_type"/>. Cards with other values are used only in lessons.</summary>
public static class CardType
{
    public const int Idol = 1;

    /// <summary>A material card that gives <see cref="MasterRarity.sp_exp"/> in lessons.</summary>
    public const int LessonNote = 2;
}

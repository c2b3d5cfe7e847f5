namespace Velmira;

/// <summary>The item types used in rewards and prices.</summary>
public static class ItemKind
{
    public const int Item = 1, SkillItem = 2, Card = 3, GalleryPart = 4, SoundPart = 6, EventItem = 8;
}

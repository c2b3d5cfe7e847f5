namespace net;

/// <summary>Values of <see cref="MasterStage.category"/>. Weekly quests are side stages.</summary>
public static class StageCategory
{
    public const int Main = 1, Side = 2, Event = 3, Tutorial = 4;
}

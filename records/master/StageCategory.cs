namespace net;

/// <summary>What a stage belongs to: the values of <see cref="MasterStage.category"/>.</summary>
public static class StageCategory
{
    public const int Main = 1, Side = 2, Event = 3, Tutorial = 4;
}

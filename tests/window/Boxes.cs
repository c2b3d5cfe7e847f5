namespace Velmira.Tests.Window;

/// <summary>What a new <see cref="SamplePlayer"/> owns.</summary>
enum Boxes
{
    Normal,

    /// <summary>There is no space for more cards, coins and other items.</summary>
    Full,

    /// <summary>Nothing but the first team.</summary>
    Empty,
}

namespace Platform;

/// <summary>What is drawn, in drawing order.</summary>
internal static class DrawList
{
    /// <summary>The tree, a switch, a layer or a depth changed: the order is worked out anew.</summary>
    internal static void Changed()
    {
    }

    /// <summary>An alpha changed, which dims everything below it.</summary>
    internal static void AlphaChanged()
    {
    }
}

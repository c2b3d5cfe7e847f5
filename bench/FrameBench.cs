namespace Velmira.Bench;

/// <summary>A full frame of the engine against a bare batch that draws the same pictures and texts.</summary>
internal static class FrameBench
{
    internal static void Run()
    {
    }
}

namespace Velmira.Tests;

static class NoFaults
{
    /// <summary>For faults that name their place: <c>Assert.Empty</c> tells only the first letters of each.</summary>
    public static void In(IEnumerable<string> faults)
    {
        string all = string.Join('\n', faults);
        Assert.True(all.Length == 0, all);
    }
}

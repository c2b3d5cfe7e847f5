namespace Velmira.Tests;

static class NoErrors
{
    /// <summary>For faults that name their place: <c>Assert.Empty</c> tells only the first letters of each.</summary>
    public static void In(IEnumerable<string> errors)
    {
        string all = string.Join('\n', errors);
        Assert.True(all.Length == 0, all);
    }
}

namespace Velmira.Tests;

static class NoErrors
{
    /// <summary>
    /// Fails with the complete text of all errors. <c>Assert.Empty</c> shows only the beginning of each.
    /// </summary>
    public static void In(IEnumerable<string> errors)
    {
        string all = string.Join('\n', errors);
        Assert.True(all.Length == 0, all);
    }
}

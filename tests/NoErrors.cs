namespace Velmira.Tests;

static class NoErrors
{
    /// <summary>Fails if there are any errors. Unlike <c>Assert.Empty</c>, shows their full text.</summary>
    public static void In(IEnumerable<string> errors)
    {
        string text = string.Join('\n', errors);
        Assert.True(text == "", text);
    }
}

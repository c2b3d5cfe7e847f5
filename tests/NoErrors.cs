namespace Velmira.Tests;

static class NoErrors
{
    /// <summary>Fails if there are errors, and shows their full text. <c>Assert.Empty</c> truncates them.</summary>
    public static void In(IEnumerable<string> errors)
    {
        string text = string.Join('\n', errors);
        Assert.True(text == "", text);
    }
}

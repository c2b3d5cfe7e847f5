namespace Velmira;

/// <summary>An explanation in the list.</summary>
public sealed class HelpRow : Component
{
    public Label Title = null!;

    /// <summary>Where the server has its page.</summary>
    public string Page = "";
}

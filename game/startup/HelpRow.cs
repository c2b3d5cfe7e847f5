namespace Velmira;

/// <summary>Row in the list of help pages.</summary>
public sealed class HelpRow : Component
{
    public Label Title = null!;

    /// <summary>Path of the page on the web server.</summary>
    public string Page = "";

    public void Show(net.MasterHelp help)
    {
        Title.Text = help.title;
        Page = help.path;
    }
}

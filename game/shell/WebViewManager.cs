namespace Velmira;

/// <summary>Shows a web page inside a rectangle of a screen.</summary>
public class WebViewManager : Component
{
    public bool ViewActive => false;

    public bool ErrorDialogActive => false;

    public bool ErrorDialogClicked => false;

    public void Init()
    {
    }

    public void Open(string url)
    {
    }

    public void Close()
    {
    }
}

namespace Velmira;

/// <summary>
/// A tutorial page. If it has no texture or no message, the one from the previous page stays visible.
/// </summary>
public class CommonTutorialPageData
{
    public Texture? Tex;
    public string Msg = "";
}

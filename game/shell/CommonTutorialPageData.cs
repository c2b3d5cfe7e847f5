namespace Velmira;

/// <summary>A tutorial page. If the texture or the message is missing, that of the previous page stays.</summary>
public class CommonTutorialPageData
{
    public Texture? Tex;
    public string Msg = "";
}

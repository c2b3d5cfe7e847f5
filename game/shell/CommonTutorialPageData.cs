namespace Velmira;

/// <summary>A tutorial page. Without a texture or message of its own, it keeps the previous page's.</summary>
public class CommonTutorialPageData
{
    public Texture? Tex;
    public string Msg = "";
}

namespace Velmira;

/// <summary>One explanation. What it leaves out stays as on the page before.</summary>
public class CommonTutorialPageData
{
    public Texture? Tex;
    public string Msg = "";
}

namespace Velmira;

/// <summary>The pages shown before a tutorial stage.</summary>
public class PazzleTutorialData
{
    public CommonTutorialPageData[] PageArray = [];
}

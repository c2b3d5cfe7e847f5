namespace Velmira;

/// <summary>The explanations before one practice stage.</summary>
public class PazzleTutorialData
{
    public CommonTutorialPageData[] PageArray = [];
}

namespace Velmira;

/// <summary>Pages shown before one tutorial stage.</summary>
public class PazzleTutorialData
{
    public CommonTutorialPageData[] PageArray = [];
}

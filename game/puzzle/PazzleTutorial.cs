namespace Velmira;

/// <summary>The explanations before the practice stages, one set for each.</summary>
public class PazzleTutorial : Component
{
    public PazzleTutorialData[] DataArray = [];
}

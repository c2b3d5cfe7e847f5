namespace Velmira;

/// <summary>The news.</summary>
public class NewsMain : Component
{
    /// <summary>The screen belongs to the way from the title to home: it leads on to the missions.</summary>
    public static bool FromTitle;
}

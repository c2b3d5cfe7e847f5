namespace Velmira;

/// <summary>The cards of the last draw.</summary>
public class GachaResultMain : Component
{
    // Set together with the draw.
    public static int GachaMode;
    public static int GachaCnt = 11;
}

namespace Velmira;

/// <summary>The promotions.</summary>
public class AdvertiseMain : Component
{
    /// <summary>The only promotion to show; all of them when it is empty.</summary>
    public static string designationID = "";
}

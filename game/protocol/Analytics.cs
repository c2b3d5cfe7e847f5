namespace Velmira;

/// <summary>Nothing is measured; scenes may carry the component all the same.</summary>
public class AnalyticsManager : Component;

public static class AnalyticsWrapper
{
    public static void Analytics_Init()
    {
    }

    public static void Analytics_Connect()
    {
    }

    public static void Analytics_Disconnect()
    {
    }
}

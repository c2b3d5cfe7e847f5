namespace Velmira;

/// <summary>Nothing is measured.</summary>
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

namespace Velmira;

/// <summary>The overlay shown while the game waits for the server or for heavy content.</summary>
public class CommonLoading : Component
{
    public enum ScreenType
    {
        NORMAL_LOADING,
        DATA_COMMUNICATION,
    }

    public static CommonLoading Instance => null!;

    public void Open(ScreenType screen_type)
    {
    }

    public void Close(ScreenType screen_type)
    {
    }

    public void ForceClose(ScreenType screen_type)
    {
    }
}

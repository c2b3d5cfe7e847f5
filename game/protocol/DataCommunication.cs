using Velmira;

namespace vosk;

/// <summary>The overlay that is shown while the game talks to a server.</summary>
static class DataCommunication
{
    public static void Open()
    {
        var overlay = CommonLoading.Instance;
        if (overlay != null) overlay.Open(CommonLoading.ScreenType.DATA_COMMUNICATION);
    }

    /// <summary>Asks for the end of the overlay, which stays for its shortest time.</summary>
    public static void Close()
    {
        var overlay = CommonLoading.Instance;
        if (overlay != null) overlay.Close(CommonLoading.ScreenType.DATA_COMMUNICATION);
    }
}

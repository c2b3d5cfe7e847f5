using Velmira;

namespace vosk;

/// <summary>Opens and closes the loading overlay for server requests.</summary>
static class DataCommunication
{
    public static void Open()
    {
        var overlay = CommonLoading.Instance;
        if (overlay != null) overlay.Open(CommonLoading.ScreenType.DATA_COMMUNICATION);
    }

    /// <summary>Closes the overlay, but not before its minimum display time has passed.</summary>
    public static void Close()
    {
        var overlay = CommonLoading.Instance;
        if (overlay != null) overlay.Close(CommonLoading.ScreenType.DATA_COMMUNICATION);
    }
}

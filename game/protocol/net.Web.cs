/*
 * Passes each call straight on to vosk.Web, keeping no state itself.
 */
namespace net;

public static class Web
{
    public static void Initialize() => vosk.Web.Initialize();

    public static void Terminate() => vosk.Web.Terminate();

    public static bool IsInitialized() => vosk.Web.IsInitialized();
}

namespace Velmira;

/// <summary>Placeholder for an on-screen debug log. Discards all messages.</summary>
public class kx_DebugLog : Component
{
    public enum Level
    {
        Verbose,
        Debug,
        Information,
        Warning,
        Error,
        Max,
    }

    static kx_DebugLog? s_inst;

    /// <summary>As fractions of the screen size.</summary>
    public Rect DrawArea = new(0.2f, 0.1f, 0.5f, 0.5f), TouchArea = new(0, 0.8f, 0.2f, 0.2f);

    public int MessageLengthMax = 512;

    bool m_draw;

    public static kx_DebugLog Instance => GetInstance();

    public static kx_DebugLog GetInstance()
    {
        if (s_inst == null)
            s_inst = kx_uo.GetInstance<kx_DebugLog>("KXR/DebugLog");
        return s_inst;
    }

    public void SetDraw(bool enable) => m_draw = enable;

    public static void V(string message, bool isConsole = false) => _Push(Level.Verbose, message, isConsole);

    public static void D(string message, bool isConsole = false) => _Push(Level.Debug, message, isConsole);

    public static void I(string message, bool isConsole = false) => _Push(Level.Information, message, isConsole);

    public static void W(string message, bool isConsole = false) => _Push(Level.Warning, message, isConsole);

    public static void E(string message, bool isConsole = false) => _Push(Level.Error, message, isConsole);

    public static void _Push(Level level, string message, bool isConsole)
    {
    }
}

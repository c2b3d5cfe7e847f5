namespace Velmira;

/// <summary>Controls the header and the footer together.</summary>
public static class Bars
{
    /// <param name="hasButtons">Whether the buttons ever work on this screen. Otherwise, they are faded.</param>
    public static void Open(bool hasButtons = true)
    {
        Header.Instance.Open(hasButtons);
        Footer.Instance.Open(hasButtons);
    }

    public static void Close()
    {
        Header.Instance.Close();
        Footer.Instance.Close();
    }

    /// <summary>Enables or disables the buttons of both bars. Screens disable them while a panel is open.</summary>
    public static void SetButtonEnable(bool enable)
    {
        Header.Instance.SetButtonEnable(enable);
        Footer.Instance.SetButtonEnable(enable);
    }

    /// <summary>
    /// Sets a callback that runs before the header or footer opens another screen, for example to save changes. Null
    /// removes it.
    /// </summary>
    public static void SetExitCallback(Action? func)
    {
        Header.Instance.SetExitCallback(func);
        Footer.Instance.SetExitCallback(func);
    }

    /// <summary>
    /// Lets the header or footer open the next screen. Call this when the exit callback has finished.
    /// </summary>
    public static void DisableExitCallbackWait()
    {
        Header.Instance.DisableExitCallbackWait();
        Footer.Instance.DisableExitCallbackWait();
    }
}

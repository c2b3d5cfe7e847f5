namespace Velmira;

/// <summary>Controls the header and the footer together.</summary>
public static class Bars
{
    public static void Open()
    {
        Header.Instance.Open();
        Footer.Instance.Open(true);
    }

    public static void Close()
    {
        Header.Instance.Close();
        Footer.Instance.Close();
    }

    /// <summary>Screens disable the buttons while one of their panels is open.</summary>
    public static void SetButtonEnable(bool enable)
    {
        Header.Instance.SetButtonEnable(enable);
        Footer.Instance.SetButtonEnable(enable);
    }

    /// <summary>Sets what the screen must do before a bar may leave it, such as saving, or null.</summary>
    public static void SetExitCallback(Action? func)
    {
        Header.Instance.SetExitCallback(func);
        Footer.Instance.SetExitCallback(func);
    }

    /// <summary>Must be called after the exit callback has finished, so that the bar can continue.</summary>
    public static void DisableExitCallbackWait()
    {
        Header.Instance.DisableExitCallbackWait();
        Footer.Instance.DisableExitCallbackWait();
    }
}

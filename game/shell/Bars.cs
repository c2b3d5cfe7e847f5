namespace Velmira;

/// <summary>The status bar and the tab bar, as most screens use them: together.</summary>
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

    /// <summary>Off while a panel of the screen lies under the bars.</summary>
    public static void SetButtonEnable(bool enable)
    {
        Header.Instance.SetButtonEnable(enable);
        Footer.Instance.SetButtonEnable(enable);
    }

    /// <summary>What the screen must do before a bar may leave it; null when there is nothing left to do.</summary>
    public static void SetExitCallback(Action? func)
    {
        Header.Instance.SetExitCallback(func);
        Footer.Instance.SetExitCallback(func);
    }

    /// <summary>Lets a bar go on that waits for the screen.</summary>
    public static void DisableExitCallbackWait()
    {
        Header.Instance.DisableExitCallbackWait();
        Footer.Instance.DisableExitCallbackWait();
    }
}

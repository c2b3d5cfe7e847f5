namespace Velmira;

/// <summary>The five tabs at the bottom of the menu screens.</summary>
public class Footer : Component
{
    public static Footer Instance => null!;

    public void Open(bool button_enable)
    {
    }

    public void Close()
    {
    }

    public void SetActive(bool active)
    {
    }

    public void SetButtonEnable(bool enable)
    {
    }

    public void SlideOut()
    {
    }

    public void SlideIn()
    {
    }

    public void SetExitCallback(Action? func)
    {
    }

    public void DisableExitCallbackWait()
    {
    }
}

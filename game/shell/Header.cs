namespace Velmira;

/// <summary>The status bar at the top of the menu screens.</summary>
public class Header : Component
{
    public static Header Instance => null!;

    public int GameMoney => 0;

    public void Open()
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

    public void RecoveryStamina()
    {
    }

    public void DspRecoverTime(long full_recover_at, long next_recover_at)
    {
    }

    public void DspFullRecoverTime(long full_recover_at)
    {
    }

    public void AddGameMoney(int val)
    {
    }
}

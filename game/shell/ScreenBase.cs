namespace Velmira;

/// <summary>A screen, or a part of one, that leads the player on in steps and takes no taps meanwhile.</summary>
public abstract class ScreenBase : Component
{
    /// <summary>Taps are ignored.</summary>
    protected virtual bool IsBusy => true;

    /// <summary>Nobody else would go on: the player starts anew, with what the server holds.</summary>
    protected override void OnRoutineFault()
    {
        if (IsBusy)
            CommonDialog.Instance.OpenWebAPIError(vosk.AppErrorCode.LOGIC_ERROR, 0);
    }
}

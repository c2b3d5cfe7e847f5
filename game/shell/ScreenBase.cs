namespace Velmira;

/// <summary>Base class for screens and their parts.</summary>
public abstract class ScreenBase : Component
{
    /// <summary>Whether taps are ignored.</summary>
    protected virtual bool IsBusy => true;

    /// <summary>
    /// Called when a routine fails. If taps are being ignored, the player would be stuck, so this shows an error dialog
    /// that restarts the game.
    /// </summary>
    protected override void OnRoutineError()
    {
        if (IsBusy)
            CommonDialog.Instance.OpenWebAPIError(vosk.AppErrorCode.LOGIC_ERROR, response_status_code: 0);
    }
}

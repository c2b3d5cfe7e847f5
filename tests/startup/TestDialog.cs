/*
 * Runs as a coroutine that checks the dialog at each step, first until a button is pushed and then
 * until the dialog has closed completely.
 */
using System.Collections;

namespace Velmira.Tests.Startup;

/// <summary>Shows a dialog and logs the button that closed it.</summary>
static class TestDialog
{
    public static IEnumerator Show(CommonDialog.Info info)
    {
        var dialog = CommonDialog.Instance;
        dialog.Open(info, null);
        while (dialog.GetPushButton() == CommonDialog.ButtonId.NONE)
            yield return null;
        Log.Line($"PushButtonId={dialog.GetPushButton()}");
        dialog.Close();
        while (dialog.IsOpen())
            yield return null;
    }
}

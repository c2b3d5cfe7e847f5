using System.Collections;

namespace Velmira;

/// <summary>
/// Shows dialogs that a routine can wait for. After <c>yield return NoticeDialog.Show(...)</c>, the routine continues
/// when the dialog has been closed.
/// </summary>
public static class NoticeDialog
{
    /// <param name="buttons">
    /// Defaults to an OK button. Afterwards, <see cref="CommonDialog.GetPushButton"/> returns the tapped button.
    /// </param>
    public static IEnumerator Show(string title, string body, params CommonDialog.ButtonId[] buttons) =>
        Show(new CommonDialog.Info(title, body, buttons));

    /// <summary>Shows a title and text from the master data, selected by their message IDs.</summary>
    public static IEnumerator Show(int title, int body, params CommonDialog.ButtonId[] buttons) =>
        Show(WebMasterData.Instance.GetMessage(title), WebMasterData.Instance.GetMessage(body), buttons);

    public static IEnumerator Show(CommonDialog.Info info)
    {
        var dialog = CommonDialog.Instance;
        info.ButtonPushAutoClose = true;
        dialog.Open(info, null);
        while (dialog.IsOpen())
            yield return null;
    }

    public static IEnumerator ShowMissionCleared() => Show(MessageId.MissionCleared, MessageId.MissionClearedBody);
}

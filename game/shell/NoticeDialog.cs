using System.Collections;

namespace Velmira;

/// <summary>Dialogs for routines that go on once the player has answered.</summary>
public static class NoticeDialog
{
    /// <param name="buttons">OK when there are none; <see cref="CommonDialog.GetPushButton"/> tells the pushed one.</param>
    public static IEnumerator Show(string title, string body, params CommonDialog.ButtonId[] buttons) =>
        Show(new CommonDialog.Info(title, body, buttons));

    /// <summary>With two messages of the master data.</summary>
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

    /// <summary>Tells of a mission that was just cleared.</summary>
    public static IEnumerator ShowMissionCleared() => Show(MessageId.MissionCleared, MessageId.MissionClearedBody);
}

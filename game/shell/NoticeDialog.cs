using System.Collections;

namespace Velmira;

/// <summary>Dialogs for routines that go on once the player has answered.</summary>
public static class NoticeDialog
{
    /// <param name="buttons">OK when there are none; <see cref="CommonDialog.GetPushButton"/> tells the pushed one.</param>
    public static IEnumerator Show(string title, string body, params CommonDialog.ButtonId[] buttons)
    {
        var info = new CommonDialog.Info { ButtonPushAutoClose = true };
        info.Title.Sentence = title;
        info.Body.Sentence = body;
        if (buttons.Length > 0)
            info.Buttons = [.. buttons];
        var dialog = CommonDialog.Instance;
        dialog.Open(info, null);
        while (dialog.IsOpen())
            yield return null;
    }
}

using System.Collections;

namespace Velmira;

/// <summary>A text with an OK button, for routines that go on once the player has read it.</summary>
public static class NoticeDialog
{
    public static IEnumerator Show(string title, string body)
    {
        var info = new CommonDialog.Info { ButtonPushAutoClose = true };
        info.Title.Sentence = title;
        info.Body.Sentence = body;
        var dialog = CommonDialog.Instance;
        dialog.Open(info, null);
        while (dialog.IsOpen())
            yield return null;
    }
}

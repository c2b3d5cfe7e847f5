using System.Collections;

namespace Velmira.Tests.Startup;

/// <summary>Developer scene that shows the header and footer behind a dialog.</summary>
public class HeaderFooterTestMain : Component
{
    protected override void OnStart() => StartRoutine(ShowDialog());

    /// <summary>Opens the header and footer, then a dialog in front of them.</summary>
    static IEnumerator ShowDialog()
    {
        Bars.Open();
        yield return Wait.Seconds(0.5f);
        var info = new CommonDialog.Info { Buttons = [CommonDialog.ButtonId.CLOSE, CommonDialog.ButtonId.CANCEL] };
        info.Title.Sentence = "ヘッダー＆\nフッター";
        info.Title.FontSize = 40;
        info.Title.SentenceColor = new Color(0, 0, 1);
        info.Body.Sentence = "ダイアログが上かな？\nこのダイアログを閉じてから！";
        info.Body.Alignment = CommonDialog.TextAlignment.LEFT;
        info.Body.SentenceColor = new Color(1, 0, 0);
        yield return TestDialog.Show(info);
        Log.Line("CommonDialog Close!!");
    }
}

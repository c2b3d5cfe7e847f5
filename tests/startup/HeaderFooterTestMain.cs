using System.Collections;

namespace Velmira.Tests.Startup;

/// <summary>Test scene for developers that shows the header and the footer behind a dialog.</summary>
public class HeaderFooterTestMain : Component
{
    protected override void OnStart() => StartRoutine(Test());

    static IEnumerator Test()
    {
        Bars.Open();
        yield return Wait.Seconds(0.5f);
        var info = new CommonDialog.Info { Buttons = [CommonDialog.ButtonId.CLOSE, CommonDialog.ButtonId.CANCEL] };
        (info.Title.Sentence, info.Title.FontSize, info.Title.SentenceColor) = ("ヘッダー＆\nフッター", 40, new Color(0, 0, 1));
        (info.Body.Sentence, info.Body.Alignment, info.Body.SentenceColor) =
            ("ダイアログが上かな？\nこのダイアログを閉じてから！", CommonDialog.TextAlignment.LEFT, new Color(1, 0, 0));
        yield return TestDialog.Show(info);
        Log.Line("CommonDialog Close!!");
    }
}

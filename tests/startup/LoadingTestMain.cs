using System.Collections;

namespace Velmira.Tests.Startup;

/// <summary>Developer scene that repeatedly shows a loading panel behind a dialog.</summary>
public class LoadingTestMain : Component
{
    public CommonLoading.ScreenType LoadingType;
    public float DeleteAfterTime = 3;

    protected override void OnStart() => StartRoutine(Repeat());

    IEnumerator Repeat()
    {
        // Move the dialog to the front, because the loading panel blocks all touches behind it.
        CommonDialog.Instance.Get<Panel>().Depth = 1000;
        while (true)
        {
            CommonLoading.Instance.Open(LoadingType);
            yield return NoticeDialog.Show("アイコンのテスト", "「OK」を押すと消えます。");
            CommonLoading.Instance.Close(LoadingType);
            yield return Wait.Seconds(DeleteAfterTime);
        }
    }
}

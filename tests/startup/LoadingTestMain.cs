using System.Collections;

namespace Velmira.Tests.Startup;

/// <summary>For developers: shows a loading panel below a dialog, again and again.</summary>
public class LoadingTestMain : Component
{
    public CommonLoading.ScreenType LoadingType;
    public float DeleteAfterTime = 3;

    protected override void OnStart() => StartRoutine(Repeat());

    IEnumerator Repeat()
    {
        // In the game the panel keeps all touches from what lies below it.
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

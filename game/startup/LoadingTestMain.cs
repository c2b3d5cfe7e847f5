using System.Collections;

namespace Velmira;

/// <summary>For developers: shows a loading panel under a dialog, again and again.</summary>
public class LoadingTestMain : Component
{
    public CommonLoading.ScreenType LoadingType;
    public float DeleteAfterTime = 3;

    protected override void OnStart() => StartRoutine(Repeat());

    IEnumerator Repeat()
    {
        while (true)
        {
            CommonLoading.Instance.Open(LoadingType);
            yield return NoticeDialog.Show("アイコンのテスト", "「OK」を押すと消えます。");
            CommonLoading.Instance.Close(LoadingType);
            yield return Wait.Seconds(DeleteAfterTime);
        }
    }
}

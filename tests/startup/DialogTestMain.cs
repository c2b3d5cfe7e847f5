using System.Collections;

namespace Velmira.Tests.Startup;

/// <summary>Developer scene that repeatedly opens the dialog defined in the scene file.</summary>
public class DialogTestMain : Component
{
    public CommonDialog.Info DialogInfo = new();

    protected override void OnStart() => StartRoutine(Repeat());

    IEnumerator Repeat()
    {
        yield return Wait.Seconds(0.5f);
        while (true)
        {
            yield return TestDialog.Show(DialogInfo);
            yield return Wait.Seconds(1);
        }
    }
}

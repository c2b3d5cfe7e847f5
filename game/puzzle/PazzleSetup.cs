namespace Velmira;

/// <summary>The debug panel, which changes the rules of a stage for testing.</summary>
public class PazzleSetup : Component
{
    public SceneObject[] PageArray = [];
    public TextInput InputBlockX, InputBlockY, InputEraseMin, InputEraseOnpu, InputLimitTime, InputFeverSec;

    /// <summary>Scores for chains of two pieces, three pieces, and so on.</summary>
    public TextInput[] InputScoreArray = [];

    public TextInput InputScoreOver, InputScoreFail;
    public TextInput[] InputOnpuScoreArray = [], InputRankArray = [];

    /// <summary>Always null, because the panel doesn't have these three input fields.</summary>
    public TextInput InputBeat, InputBeatMax, InputBeatSec;

    int pageIndex;

    protected override void OnStart()
    {
        var manager = SceneObject.Find<PazzleManager>();
        var score = SceneObject.Find<PazzleScore>();

        ShowValue(InputBlockX, manager.DefaultBlockLineX);
        ShowValue(InputBlockY, manager.DefaultBlockLineY);
        ShowValue(InputEraseMin, manager.DefaultBlockEraseMin);
        ShowValue(InputEraseOnpu, manager.DefaultBlockEraseOnpu);
        ShowValue(InputLimitTime, manager.DefaultLimitTime);
        ShowValue(InputFeverSec, manager.DefaultFeverTime);

        ShowValue(InputScoreOver, score.EraseOverScore);
        ShowValue(InputScoreFail, score.FailedScore);
        ShowValues(InputScoreArray, score.EraseScoreList[1..]);
        ShowValues(InputOnpuScoreArray, score.EraseBombScoreList);
        ShowValues(InputRankArray, score.RankScoreList);
    }

    public void PushPageNext() => ChangePage(1);

    public void PushPageBack() => ChangePage(-1);

    public void ChangePage(int add)
    {
        int page = kx_u.Clampi(pageIndex + add, 0, PageArray.Length - 1);
        if (page == pageIndex)
            return;

        PageArray[pageIndex].SetActive(false);
        PageArray[page].SetActive(true);
        pageIndex = page;
    }

    /// <summary>Shows a number in a field. Does nothing if the panel doesn't contain the field.</summary>
    static void ShowValue(TextInput field, int value)
    {
        if (field != null)
            field.Text = value.ToString();
    }

    /// <summary>Shows each number in its own field. Hides the remaining fields.</summary>
    static void ShowValues(TextInput[] fields, int[] values)
    {
        for (int i = 0; i < fields.Length; i++)
        {
            fields[i].Self.SetActive(i < values.Length);
            if (i < values.Length)
                ShowValue(fields[i], values[i]);
        }
    }
}

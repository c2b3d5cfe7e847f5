namespace Velmira;

/// <summary>The pages of the developer's panel, on which other rules can be tried without new data.</summary>
public class PazzleSetup : Component
{
    public SceneObject[] PageArray = [];
    public TextInput InputBlockX, InputBlockY, InputEraseMin, InputEraseOnpu, InputLimitTime, InputFeverSec;

    /// <summary>From the score of two pieces on.</summary>
    public TextInput[] InputScoreArray = [];

    public TextInput InputScoreOver, InputScoreFail;
    public TextInput[] InputOnpuScoreArray = [], InputRankArray = [];

    /// <summary>For panels that read the beat; this one has no value for them.</summary>
    public TextInput InputBeat, InputBeatMax, InputBeatSec;

    int pageIndex;

    protected override void OnStart()
    {
        var manager = SceneObject.Find<PazzleManager>();
        var score = SceneObject.Find<PazzleScore>();
        Show(InputBlockX, manager.DefaultBlockLineX);
        Show(InputBlockY, manager.DefaultBlockLineY);
        Show(InputEraseMin, manager.DefaultBlockEraseMin);
        Show(InputEraseOnpu, manager.DefaultBlockEraseOnpu);
        Show(InputLimitTime, manager.DefaultLimitTime);
        Show(InputFeverSec, manager.DefaultFeverTime);
        Show(InputScoreOver, score.EraseOverScore);
        Show(InputScoreFail, score.FailedScore);
        Show(InputScoreArray, score.EraseScoreList[1..]);
        Show(InputOnpuScoreArray, score.EraseBombScoreList);
        Show(InputRankArray, score.RankScoreList);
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

    /// <summary>A panel may do without some of the fields.</summary>
    static void Show(TextInput field, int value)
    {
        if (field != null)
            field.Text = value.ToString();
    }

    /// <summary>Fields without a value are left out: most stages have only one rank.</summary>
    static void Show(TextInput[] fields, int[] values)
    {
        for (int i = 0; i < fields.Length; i++)
        {
            fields[i].Self.SetActive(i < values.Length);
            if (i < values.Length)
                Show(fields[i], values[i]);
        }
    }
}

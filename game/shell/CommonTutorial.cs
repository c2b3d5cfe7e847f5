namespace Velmira;

/// <summary>Shows a short series of explanations, each with a picture and the mascot's words.</summary>
public class CommonTutorial : Component
{
    public SceneObject Root;
    public Picture TexMain;
    public Label LabelMsg;
    public SceneObject SpriteMsgNext;
    public SceneObject ButtonBack;
    public SceneObject ButtonNext;
    public SceneObject ButtonFinish;
    public bool PlayOnStart = true;

    IReadOnlyList<CommonTutorialPageData>? m_page_array;
    Action? m_end_callback;

    public CommonTutorialPageData? Page { get; private set; }

    public int PageNum { get; private set; }

    public void Play(IReadOnlyList<CommonTutorialPageData>? pages, Action? end_callback)
    {
        Root.SetActive(true);
        m_page_array = pages;
        m_end_callback = end_callback;
        Setup(0);
    }

    public void Finish()
    {
        Root.SetActive(false);
        m_end_callback?.Invoke();
    }

    public bool IsBusy() => Root.Active;

    /// <summary>Shows or hides the mascot and its speech window.</summary>
    public void MofuActive(bool active)
    {
        foreach (string name in (ReadOnlySpan<string>)["s_mofu", "s_msg_window"])
        {
            var part = Root.FindDeep(name);
            if (part != null)
                part.SetActive(active);
        }
    }

    public void PushBack()
    {
        Setup(PageNum - 1);
        Common.PlaySe("SE_CANCEL");
    }

    public void PushNext()
    {
        Setup(PageNum + 1);
        Common.PlaySe("SE_TAP");
    }

    public void PushFInish()
    {
        Finish();
        Common.PlaySe("SE_OK");
    }

    protected override void OnStart()
    {
        if (PlayOnStart)
            Play(null, null);
    }

    /// <summary>Shows a page; false when there is none of that number.</summary>
    internal bool Setup(int page)
    {
        bool last = true;
        if (m_page_array == null)
        {
            Page = null;
            page = 0;
        }
        else
        {
            if (page < 0 || page >= m_page_array.Count)
                return false;
            Page = m_page_array[page];
            Common.SetTexture(TexMain, Page.Tex!);
            if (!string.IsNullOrEmpty(Page.Msg))
                LabelMsg.Text = Page.Msg;
            last = page == m_page_array.Count - 1;
        }
        ButtonBack.SetActive(page != 0);
        ButtonNext.SetActive(!last);
        SpriteMsgNext.SetActive(!last);
        ButtonFinish.SetActive(last);
        PageNum = page;
        return true;
    }
}

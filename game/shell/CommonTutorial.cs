namespace Velmira;

/// <summary>Shows a series of tutorial pages, each with an image and a message.</summary>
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

    /// <summary>Shows or hides the mascot and its speech bubble.</summary>
    public void MofuActive(bool active)
    {
        foreach (string name in (string[])["s_mofu", "s_msg_window"])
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
            Play(pages: null, end_callback: null);
    }

    /// <summary>Shows a page. Returns false if it doesn't exist.</summary>
    internal bool Setup(int page)
    {
        if (m_page_array == null)
        {
            // Without a page list, the scene file itself contains the only page.
            Page = null;
            SetPageNumber(0, pageCount: 1);
            return true;
        }

        if (page < 0 || page >= m_page_array.Count)
            return false;

        Page = m_page_array[page];
        Common.SetTexture(TexMain, Page.Tex);
        if (!string.IsNullOrEmpty(Page.Msg))
            LabelMsg.Text = Page.Msg;
        SetPageNumber(page, m_page_array.Count);

        return true;
    }

    void SetPageNumber(int page, int pageCount)
    {
        PageNum = page;
        bool isLast = page == pageCount - 1;
        ButtonBack.SetActive(page != 0);
        ButtonNext.SetActive(!isLast);
        SpriteMsgNext.SetActive(!isLast);
        ButtonFinish.SetActive(isLast);
    }
}

namespace Velmira;

/// <summary>The pages of the developer's panel, on which other rules can be tried without new data.</summary>
public class PazzleSetup : Component
{
    public SceneObject[] PageArray = [];
    public TextInput InputBlockX, InputBlockY, InputEraseMin, InputEraseOnpu;
    public TextInput[] InputScoreArray = [];
    public TextInput InputScoreOver, InputScoreFail;
    public TextInput[] InputOnpuScoreArray = [], InputRankArray = [];
    public TextInput InputBeat, InputBeatMax, InputBeatSec;

    int m_page;

    public void PushPageNext() => ChangePage(1);

    public void PushPageBack() => ChangePage(-1);

    public void ChangePage(int add)
    {
        int page = kx_u.Clampi(m_page + add, 0, PageArray.Length - 1);
        if (page == m_page)
            return;
        PageArray[m_page].SetActive(false);
        PageArray[page].SetActive(true);
        m_page = page;
    }
}

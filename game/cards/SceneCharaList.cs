using net;

namespace Velmira;

/// <summary>The list of all cards. When the player leaves the screen, it saves which cards are locked.</summary>
public class SceneCharaList : SaveOnExitScreen
{
    public CharacterStatus Status;

    CharacterList m_chara_list;

    protected override void OnCreate() => m_chara_list = SceneObject.Find<CharacterList>();

    protected override void OnStart()
    {
        kx_uo.FadeIn();
        OpenBars();
        m_chara_list.SetCharaSelectCallback(OpenStatus);
        Status.Get<CharacterWindow>().SetBackCallback(CloseStatus);
        Status.SetSlideCallback(OpenStatusNext, OpenStatusBack);
    }

    public void OpenStatus(CharacterListObj obj) => Status.Open(obj.Chara);

    public void CloseStatus()
    {
        Status.CheckFavorite();
        foreach (var chara in Status.ListFavorite)
            m_chara_list.UpdateListState(chara);
        Status.Close();
        Common.PlaySe("SE_BACK");
    }

    public void OpenStatusNext() => OpenStatusList(1);

    public void OpenStatusBack() => OpenStatusList(-1);

    /// <summary>Shows the next (1) or previous (−1) card in the list.</summary>
    public void OpenStatusList(int add)
    {
        var list = m_chara_list.ListChara;
        if (add == 0 || list.Count == 0)
            return;

        // If the player has locked or unlocked the current card, note the change for saving.
        Status.CheckFavorite();

        int current = Math.Max(list.IndexOf(Status.Chara), 0);
        int next = kx_u.Repeat(current + add, 0, list.Count - 1);
        Status.SlideToCard(list[next], fromRight: add > 0);
    }

    public void PushBack() => RequestFavoriteBack();

    public void RequestFavoriteBack() => Leave(goBack: true);

    protected override void Save() => RequestFavorite();

    public void RequestFavorite()
    {
        if (Status.ListFavorite.Count > 0 && Logined.Instance.IsLogined)
            WebAPI.CardModifyFavorites(ResponseFavorite, Status.GetWebFavoriteOn(), Status.GetWebFavoriteOff());
        else
            FinishLeaving();
    }

    public void ResponseFavorite(ResponseCardModifyFavorites response, int error)
    {
        if (error != 0)
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestFavorite);
        else
            FinishLeaving();
    }
}

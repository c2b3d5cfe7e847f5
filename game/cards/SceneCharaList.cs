using net;

namespace Velmira;

/// <summary>All cards of the player. Locks that changed are told to the server when the screen is left.</summary>
public class SceneCharaList : Component
{
    public CharacterStatus Status;

    CharacterList m_chara_list;
    bool m_web_request;
    bool m_web_scene_back;

    protected override void OnCreate() => m_chara_list = SceneObject.Find<CharacterList>();

    protected override void OnStart()
    {
        kx_uo.FadeIn();
        Bars.Open();
        Bars.SetExitCallback(RequestFavorite);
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

    /// <summary>Shows the card that stands so many places further in the grid.</summary>
    public void OpenStatusList(int add)
    {
        var list = m_chara_list.ListChara;
        if (add == 0 || list.Count == 0)
            return;
        int position = Math.Max(list.IndexOf(Status.Chara), 0);
        Status.CheckFavorite();
        Status.SetupNeighbour(list[kx_u.Repeat(position + add, 0, list.Count - 1)], add);
    }

    public void PushBack() => RequestFavoriteBack();

    public void RequestFavoriteBack()
    {
        if (m_web_request)
            return;
        m_web_scene_back = true;
        RequestFavorite();
    }

    public void RequestFavorite()
    {
        if (Status.ListFavorite.Count == 0 || !Logined.Instance.IsLogined)
        {
            GoOn();
            return;
        }
        m_web_request = true;
        WebAPI.CardModifyFavorites(ResponseFavorite, Status.GetWebFavoriteOn(), Status.GetWebFavoriteOff());
    }

    public void ResponseFavorite(ResponseCardModifyFavorites response, int error)
    {
        if (error != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(RequestFavorite);
            return;
        }
        m_web_request = false;
        GoOn();
    }

    public void LoadSceneBack()
    {
        Common.PlaySe("SE_CANCEL");
        Bars.SetExitCallback(null);
        NullScene.MoveSceneBack(1);
    }

    void GoOn()
    {
        if (m_web_scene_back)
            LoadSceneBack();
        else
            Bars.DisableExitCallbackWait();
    }
}

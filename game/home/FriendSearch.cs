using net;

namespace Velmira;

/// <summary>Screen for finding another player by code. Also shows the player's own code.</summary>
public class FriendSearch : ScreenMain
{
    const string SampleCode = "【123456789012】";

    public Label Text1;
    public Label YourIdValue;
    public Label Text2;
    public Picture Bg;

    /// <summary>Called when the player has entered a code. Clears the field if the code isn't a number.</summary>
    public void OnInputArea(Label label)
    {
        Common.PlaySe("SE_TAP");
        if (long.TryParse(label.Text, out long code))
            FriendSearchResult.FriendUserCode = code;
        else
            label.Text = "";
    }

    public void OnClickSearchButton()
    {
        if (busy)
            return;

        busy = true;
        Common.PlaySe("SE_OK");
        Bars.SetButtonEnable(false);
        ClickSearch();
    }

    public void OnClickBackButton() => PushBackButton();

    public void FriendSearchCallback(ResponseFriendSearch response, int error_code)
    {
        if (error_code != 0 || response.statusCode != 0)
        {
            WebApiErrorDialogCommand.Instance.SetResendAction(ClickSearch);
            return;
        }

        FriendData.SetFriendListFromResponse(response.state == FriendSearchResult.Found ? [response.otherProfile] : []);
        FriendSearchResult.SearchResult = response.state;
        ShowResult();
    }

    protected override void OnStart()
    {
        Bars.Open();
        Common.SetTexture(Bg, CommonResourceLoad.LoadTextureTitle("TTL_bg"));
        MakeDialog();
        StartRoutine(FadeIn());
    }

    void MakeDialog()
    {
        SetMessage(Text1, MessageId.SearchHint);
        SetMessage(Text2, MessageId.PlayerUserIdHint);
        YourIdValue.Text = Logined.Instance.IsLogined
            ? Text(MessageId.PlayerUserId).Replace("{0}", UserPrefs.Instance.User.Profile.userCode)
            : SampleCode;
    }

    void ClickSearch()
    {
        if (Logined.Instance.IsLogined)
            WebAPI.FriendSearch(FriendSearchCallback, FriendSearchResult.FriendUserCode.ToString());
        else
            ShowResult();
    }

    void ShowResult() => Exit(static () =>
    {
        FriendMain.ExecMode = FriendMain.ExecModeT.SearchResult;
        NullScene.MoveNextScene("FriendSelect");
    });
}

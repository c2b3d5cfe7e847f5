using System.Collections;

namespace Velmira;

/// <summary>The screen with recommended players, shown between the title and the home screen.</summary>
public class FriendWelcomeMain : FriendScreen
{
    const int GreetingLineId = 10;

    public void OnClickForwardButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        StartRoutine(ClickForwardWelcome());
    }

    public void OnClickConfirmButton(SceneObject banner)
    {
        if (!busy)
            RunAction(banner, SendFriendRequest(MessageId.ConfirmSuggestedFriend, MessageId.SuggestedFriendRequestSent));
    }

    protected override void OnStart()
    {
        Common.PlayBgm("MENU");
        StartRoutine(StartScene());
    }

    protected override void OnListEmpty() => StartRoutine(NoneDataDialog());

    IEnumerator StartScene()
    {
        Bars.Open(hasButtons: false);
        ShowBackground();

        Data.SetFriendlyRank();
        Select = Get<FriendWelcome>();
        bool isListEmpty = Select.Init();

        yield return FadeFromBlack();
        if (isListEmpty)
        {
            yield return NoneDataDialog();
            yield break;
        }

        busy = false;
        CommonVoice.PlayNavi(GreetingLineId);
    }

    IEnumerator ClickForwardWelcome()
    {
        busy = true;
        yield return Wait.Seconds(TapDelay.Long);
        yield return ShowMessage(MessageId.ConfirmEndSuggestions, CommonDialog.ButtonId.NO, CommonDialog.ButtonId.YES);
        if (IsYesTapped())
            MoveBack();
        else
            busy = false;
    }

    IEnumerator NoneDataDialog()
    {
        yield return Wait.Seconds(EmptyListDelay);
        yield return ShowMessage(MessageId.NoMoreSuggestions);
        MoveBack();
    }

    /// <summary>Opens the news screen without asking for confirmation.</summary>
    public void MoveBack() => Exit(static () =>
    {
        NewsMain.FromTitle = true;
        NullScene.MoveNextScene("News");
    });
}

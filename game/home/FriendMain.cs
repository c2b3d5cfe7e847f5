using System.Collections;
using net;

namespace Velmira;

/// <summary>
/// The friend list screen, which shows a different list in each mode. FriendMain.Actions.cs handles its buttons.
/// </summary>
public partial class FriendMain : FriendScreen
{
    public enum ExecModeT
    {
        None = -1,
        Hello,
        Welcome,
        Goodbye,
        Search,
        SearchResult,
        Request,
        Petition,
    }

    public enum NextScene
    {
        Back,
        ForceFriendMenu,
        GoStory,
        GoHome,
        GoTitle,
        GoNews,
        GoWelcome,
    }

    /// <summary>Determines which list is shown. Set it before opening the screen.</summary>
    public static ExecModeT ExecMode = ExecModeT.Hello;

    /// <summary>Overrides <see cref="ExecMode"/> for testing.</summary>
    public ExecModeT DebugExecMode = ExecModeT.None;

    /// <summary>Contains one title per mode.</summary>
    public SceneObject Titles;

    public SceneObject BackButton;
    public SceneObject ForwardButton;

    // The buttons below the greeting list: HelloForward opens the next screen, HelloAll greets all friends.
    public SceneObject HelloButtons, HelloForward, HelloAll;

    public Label GoodbyListCnt;

    protected override bool AreBarsEnabled => ExecMode != ExecModeT.Hello;

    /// <summary>Shows or hides the title of the current mode.</summary>
    public void SetTitleEnable(bool enable)
    {
        for (int mode = 0; mode < Titles.ChildCount; mode++)
            Titles.Child(mode).SetActive(enable && mode == (int)ExecMode);
    }

    public void OnClickBackButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_CANCEL");
        MoveBack();
    }

    public void OnClickForwardButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        MoveBack();
    }

    public void MoveBack() => ExitScene(ExecMode switch
    {
        ExecModeT.Hello => NextScene.GoWelcome,
        ExecModeT.Welcome => NextScene.GoStory,
        _ => NextScene.Back,
    });

    public void ExitScene(NextScene next_scene)
    {
        Bars.SetButtonEnable(false);
        Exit(() => Move(next_scene));
    }

    protected override void OnCreate()
    {
        base.OnCreate();

        if (DebugExecMode != ExecModeT.None)
            ExecMode = DebugExecMode;

        // Search and None have no list of their own.
        ExecMode = ExecMode switch
        {
            ExecModeT.Search => ExecModeT.SearchResult,
            ExecModeT.None => ExecModeT.Hello,
            _ => ExecMode,
        };
    }

    protected override void OnStart()
    {
        Common.PlayBgm("MENU");
        StartRoutine(StartScene());
    }

    /// <summary>Explains why the list is empty and leaves the screen.</summary>
    protected IEnumerator NoneDataDialog()
    {
        yield return Wait.Seconds(EmptyListDelay);
        yield return ExecMode switch
        {
            ExecModeT.Hello => ShowNoFriendsToGreet(),
            ExecModeT.Welcome => ShowMessage(MessageId.NoSuggestions),
            ExecModeT.Goodbye => ShowMessage(MessageId.NoFriends),
            ExecModeT.Request => ShowMessage(MessageId.NoRequestsReceived),
            ExecModeT.Petition => ShowMessage(MessageId.NoRequestsSent),
            _ => Open(MessageId.SearchResult, GetSearchResultText()),
        };

        MoveBack();
    }

    static IEnumerator ShowNoFriendsToGreet()
    {
        var info = new CommonDialog.Info(Text(MessageId.NoFriendsToGreet), Text(MessageId.NoFriendsToGreetBody))
        {
            Picture = Resources.Load<SceneObject>("Friend/Everybody").Clone(),
        };
        return NoticeDialog.Show(info);
    }

    protected override void OnListEmpty()
    {
        if (ExecMode == ExecModeT.SearchResult)
            ExitScene(NextScene.ForceFriendMenu);
        else
            StartRoutine(NoneDataDialog());
    }

    IEnumerator StartScene()
    {
        Bars.Open(hasButtons: AreBarsEnabled);
        Bars.SetButtonEnable(false);
        ShowBackground();

        Data.SetFriendlyRank();
        Select = GetList();

        SetTitleEnable(true);
        Select.SetEnable(true);
        HideOptionalParts();

        // Fade in before the request, so that the player can see connection errors.
        kx_uo.FadeIn();
        yield return LoadFriendList();

        bool isListEmpty = Select.Init();
        // Wait for the end of the fade-in. Does nothing if the screen is already fully visible.
        yield return FadeFromBlack();

        Bars.SetButtonEnable(AreBarsEnabled && !isListEmpty);
        if (isListEmpty)
            yield return NoneDataDialog();
        else
            busy = false;
    }

    /// <summary>Returns the list for the current mode.</summary>
    FriendSelectBanner GetList() => ExecMode switch
    {
        ExecModeT.Hello => Get<FriendHello>(),
        ExecModeT.Welcome => Get<FriendWelcome>(),
        ExecModeT.Goodbye => Get<FriendGoodbye>(),
        ExecModeT.Request => Get<FriendRequest>(),
        ExecModeT.Petition => Get<FriendPetition>(),
        _ => Get<FriendSearchResult>(),
    };

    /// <summary>Hides the parts of the screen that only some of the lists need.</summary>
    void HideOptionalParts()
    {
        SceneObject[] optionalParts = [Select.BannerBase, BackButton, ForwardButton, HelloButtons, GoodbyListCnt.Self];
        foreach (var part in optionalParts)
            part.SetActive(false);
    }

    /// <summary>Requests the friend list, and retries until a request succeeds.</summary>
    IEnumerator LoadFriendList()
    {
        while (!Data.WebAPIFriendOk)
        {
            Data.WebAPIFriend(ExecMode);
            while (!Data.WebAPIFriendDone)
                yield return null;
        }
    }

    /// <summary>
    /// Returns the message for the search result. If the player found is already a friend or has a pending friend
    /// request, the message says so.
    /// </summary>
    string GetSearchResultText()
    {
        var master = WebMasterData.Instance;
        string code = FriendSearchResult.FriendUserCode.ToString();
        if (FriendSearchResult.SearchResult != FriendSearchResult.Found || Data.SearchList.Count == 0)
            return master.GetMessage(MessageId.PlayerNotFound).Replace("{0}", code);

        var found = Data.SearchList[0].Friend;
        string text = master.GetMessage(MessageId.PlayerFound).Replace("{1}", code);
        text += (FriendState)found.friendState switch
        {
            FriendState.Sent => master.GetMessage(MessageId.RequestAlreadySent),
            FriendState.Received => master.GetMessage(MessageId.RequestAlreadyReceived),
            FriendState.Friends => master.GetMessage(MessageId.AlreadyFriends),
            _ => "",
        };

        // Insert the name last, because it could itself contain "{0}" or "{1}".
        return text.Replace("{0}", found.name);
    }

    static void Move(NextScene next_scene)
    {
        switch (next_scene)
        {
            case NextScene.Back:
                NullScene.MoveSceneBack(1);
                break;
            case NextScene.ForceFriendMenu:
                NullScene.MoveSceneBack(2);
                break;
            case NextScene.GoStory:
                StoryMain.SetStartEvent(null);
                NullScene.MoveNextRootScene("StorySelect");
                break;
            case NextScene.GoHome:
                NullScene.MoveNextRootScene("Home");
                break;
            case NextScene.GoTitle:
                NullScene.MoveNextRootScene("Title");
                break;
            case NextScene.GoNews:
                NewsMain.FromTitle = true;
                NullScene.MoveNextScene("News");
                break;
            case NextScene.GoWelcome:
                NullScene.MoveNextScene("FriendWelcome");
                break;
        }
    }
}

using System.Collections;

namespace Velmira;

/// <summary>The popularity vote screen, with a ranked list of candidates and a panel to vote for one of them.</summary>
public class VoteMain : ScreenMain
{
    public enum ModeT
    {
        EntrySelect,
        Voting,
        Confirm,
        Result,
        Webview,
    }

    const int GreetingVoice = 4;

    /// <summary>The title of the candidate list and the shared title of the other panels.</summary>
    public SceneObject[] UiRootTitles = [];
    public SceneObject UiRootBack;

    public SceneObject EntryRoot;
    public UiCamera EntryCamera;
    public SceneObject EntryBanner;
    public Picture BannerPicture;
    public Label TicketCount, TimeLeft;
    public SceneObject EntryListRoot;

    /// <summary>Panel on the banner that names the winner. Hidden until the vote is over.</summary>
    public SceneObject Winner;
    public Label WinnerName;

    /// <summary>Message shown while there is no vote.</summary>
    public SceneObject NoVote;

    public SceneObject VotingRoot;
    public VotePanel Panel;

    readonly ScreenTextureCache textures = new();

    VoteConfirm voteConfirm;
    VoteResult voteResult;
    VoteWebView webView;

    public VoteData.EntryT SelectEntry { get; private set; } = new();

    /// <summary>Number of tickets to spend on the selected candidate.</summary>
    public int VoteTicketCnt { get; private set; } = 1;

    protected override void OnCreate()
    {
        base.OnCreate();
        voteConfirm = Get<VoteConfirm>();
        voteResult = Get<VoteResult>();
        webView = Get<VoteWebView>();
    }

    protected override void OnStart()
    {
        Bars.Open();
        Bars.SetButtonEnable(false);
        StartRoutine(StartScene());
    }

    protected override void OnEnd() => textures.Clear();

    IEnumerator StartScene()
    {
        yield return VoteData.Update();
        CreateList();
        Show(ModeT.EntrySelect);
        yield return FadeFromBlack();

        CommonVoice.PlayNavi(GreetingVoice);
        Common.PlayBgm("MENU");
        Bars.SetButtonEnable(true);
        busy = false;
    }

    /// <summary>Shows the panels of a mode. The header and footer are only shown with the candidate list.</summary>
    public void Show(ModeT mode)
    {
        bool showsList = mode is ModeT.EntrySelect or ModeT.Voting;
        EntryRoot.SetActive(showsList);
        VotingRoot.SetActive(mode == ModeT.Voting);
        voteConfirm.ConfirmRoot.SetActive(mode == ModeT.Confirm);
        voteResult.ResultRoot.SetActive(mode == ModeT.Result);
        webView.Hud.SetActive(mode == ModeT.Webview);

        UiRootTitles[0].SetActive(showsList);
        UiRootTitles[1].SetActive(!showsList);
        UiRootBack.SetActive(showsList);

        if (showsList)
            Bars.Open();
        else
            Bars.Close();
    }

    /// <summary>Plays a sound, then continues after a short delay. Taps are ignored during the delay.</summary>
    public void ContinueAfterDelay(string sound, Action next)
    {
        if (busy)
            return;

        Common.PlaySe(sound);
        StartRoutine(WaitAndContinue());

        IEnumerator WaitAndContinue()
        {
            busy = true;
            yield return Wait.Seconds(TapDelay.Normal);
            busy = false;
            next();
        }
    }

    // The list

    void CreateList()
    {
        bool hasVote = VoteData.Vote != null;
        NoVote.SetActive(!hasVote);
        EntryBanner.SetActive(hasVote);
        EntryListRoot.SetActive(hasVote && VoteData.EntryList.Count > 0);
        ScrollToTop();
        if (!hasVote)
            return;

        Common.SetTexture(BannerPicture, textures.Load(VoteData.Vote!.image_path));

        // The scene contains the first row. The others are cloned from it.
        float height = EntryListRoot.Child(0).Get<Collider>().Size.Y;
        for (int i = 0; i < VoteData.EntryList.Count; i++)
        {
            if (i > 0)
                EntryListRoot.Child(0).Clone().SetParent(EntryListRoot);
            EntryListRoot.Child(i).Position = new(0, -height * i, 0);
        }

        UpdateList();
    }

    void ScrollToTop()
    {
        var viewport = EntryCamera.Get<Viewport>();
        float height = viewport.TopLeft.Position.Y - viewport.BottomRight.Position.Y;
        EntryCamera.Self.Position = new(0, -height / 2, 0);
    }

    /// <summary>Updates the candidate list. Also called after a vote, because the ranks may have changed.</summary>
    public void UpdateList()
    {
        TicketCount.Text = VoteData.TicketCnt.ToString();
        TimeLeft.Text = VoteData.TimeRange switch
        {
            HomeEvent.TimeRangeT.Announce => "投票まであと" + StoryMain.GetLeftTime(VoteData.Vote!.open_at),
            _ when VoteData.IsOpen => "あと" + StoryMain.GetLeftTime(VoteData.Vote!.close_at),
            _ => "投票は締め切りました",
        };

        Winner.SetActive(VoteData.IsOver);
        WinnerName.Text = string.Join("と", VoteData.EntryList.Where(static entry => entry.Rank == 1).Select(static entry => entry.Candidate.name));

        for (int i = 0; i < VoteData.EntryList.Count; i++)
        {
            var entry = VoteData.EntryList[i];
            EntryListRoot.Child(i).Get<VoteRow>().Show(entry, textures.Load(entry.Candidate.icon_image_path));
        }
    }

    /// <summary>
    /// Reloads the screen if the vote has entered another phase since its standings were fetched, for example because
    /// voting has ended. Returns true if it reloads.
    /// </summary>
    public bool ReloadIfOutdated()
    {
        if (!VoteData.IsOutdated)
            return false;
        Exit(static () => SceneObject.Find<kx_SceneManager>().ReloadScene());
        return true;
    }

    public void OnClickEntryVote(SceneObject row) => ContinueAfterDelay("SE_OK", () =>
    {
        if (ReloadIfOutdated())
            return;
        SelectEntry = VoteData.EntryList[row.Index];
        ShowVotePanel();
    });

    // Voting

    public void ShowVotePanel()
    {
        Panel.Show(SelectEntry, textures.Load(SelectEntry.Candidate.banner_image_path));
        Show(ModeT.Voting);
    }

    public void OnClickVoteClose() => ContinueAfterDelay("SE_CANCEL", () => Show(ModeT.EntrySelect));

    public void OnClickVote1() => Confirm(1);

    public void OnClickVote10() => Confirm(10);

    void Confirm(int tickets) => ContinueAfterDelay("SE_OK", () =>
    {
        VoteTicketCnt = tickets;
        voteConfirm.OnHud();
    });

    /// <summary>Returns to the candidate list and updates the ranks with the new votes.</summary>
    public void CloseResult()
    {
        if (ReloadIfOutdated())
            return;

        int previousRank = SelectEntry.Rank;
        VoteData.UpdateRanks();
        UpdateList();
        if (SelectEntry.Rank != previousRank)
            ScrollToTop();
        Show(ModeT.EntrySelect);
    }

    public void OnClickDetail()
    {
        if (VoteData.Vote != null)
            ContinueAfterDelay("SE_TAP", () => webView.OnHud(VoteData.Vote.id));
    }

    public void OnClickBackButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_CANCEL");
        Exit(static () => NullScene.MoveNextRootScene("Home"));
    }
}

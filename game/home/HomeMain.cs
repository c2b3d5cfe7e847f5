using System.Collections;

namespace Velmira;

/// <summary>The home screen, which links to all parts of the game.</summary>
public class HomeMain : ScreenMain
{
    public enum NextScene
    {
        Menu,
        Gallery,
        SoundCollection,
        News,
        Gift,
        FriendRequest,
        Event,
        Title,
        Advertise,
        Scenario,
        Mission,
        Vote,
        Bingo,
        Tower,
    }

    const int EventGreetingLineId = 7;

    /// <summary>Whether the voice line about events has been played since the title screen.</summary>
    public static bool InHomeDone;

    /// <summary>Interval for updating the numbers of presents, notices and friend requests, in seconds.</summary>
    public int UpdateWebDataTime = 300;

    public SceneObject BgUIRoot;
    public Mesh BgLaceMesh;
    public SceneObject AdvertiseButton;

    /// <summary>Default image of the scenario button. Hidden if <see cref="ScenarioTexture"/> has an image.</summary>
    public SceneObject ScenarioSprite;

    public SceneObject ScenarioTexture;
    public SceneObject RewardAdsButton;
    public AdsManager Ads_Manager;

    HomeCharaDeck CharaDeck;
    HomeEvent Event;

    /// <summary>ID of the promotion that <see cref="AdvertiseButton"/> opens, or "" for none.</summary>
    string advertiseId = "";

    /// <summary>ID of the tapped event.</summary>
    string EventId = "";

    protected override void OnCreate()
    {
        base.OnCreate();
        CharaDeck = Get<HomeCharaDeck>();
        Event = Get<HomeEvent>();
    }

    protected override void OnStart()
    {
        Common.PlayBgm("MENU");
        int maxStaminaForAds = GameConfig.GetInt("ad_condition_stamina", int.MaxValue);
        RewardAdsButton.SetActive(UserPrefs.Instance.User.Resource.stamina <= maxStaminaForAds);

        SetBackground();
        SetScenarioButton();
        Bars.Open();
        advertiseId = GameConfig.GetText("home_goAdvertise") ?? "";
        AdvertiseButton.SetActive(advertiseId != "");

        CharaDeck.Init();
        Event.Init();
        Get<HomeMenu>().Init();
        Get<HomeOtherButton>().Init();

        if (!InHomeDone && Event.BannerRoot.Active)
        {
            CommonVoice.PlayNavi(EventGreetingLineId);
            InHomeDone = true;
        }

        StartRoutine(StartScene());
    }

    protected override void OnFrame()
    {
        bool isOutdated = UserPrefs.Instance.WebAPIUserHomeCallAfterTime > UpdateWebDataTime;
        // Avoid parallel requests: the error dialog can only retry the most recent one.
        if (isOutdated && !IsLeaving && !Ads_Manager.IsBusy)
            UserPrefs.Instance.RefreshHome();
    }

    public void OnClickMenu() => Open(NextScene.Menu);

    public void OnClickGallery() => Open(NextScene.Gallery);

    public void OnClickSoundCollection() => Open(NextScene.SoundCollection);

    public void OnClickNews() => Open(NextScene.News);

    public void OnClickGift() => Open(NextScene.Gift);

    public void OnClickFriendRequest() => Open(NextScene.FriendRequest);

    public void OnClickAdvertise() => Open(NextScene.Advertise);

    public void OnClickScenario() => Open(NextScene.Scenario);

    public void OnClickMission() => Open(NextScene.Mission);

    public void OnClickVote() => Open(NextScene.Vote);

    public void OnClickBingo() => Open(NextScene.Bingo);

    public void OnClickTower() => Open(NextScene.Tower);

    public void OnClickRewardAd()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        Ads_Manager.ShowStaminaAd();
    }

    public void OnClickEventNext()
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        Event.ChangeNextBanner();
    }

    public void OnClickEvent()
    {
        if (busy)
            return;

        var evt = Event.GetDspEventData();
        EventId = evt.id;
        Log.Line($"OnClickEvent() EventId={EventId}");
        Common.PlaySe("SE_TAP");

        if (HomeEvent.GetEventTimeRange(evt) == HomeEvent.TimeRangeT.End)
            StartRoutine(GoTitle());
        else
            ExitScene(NextScene.Event);
    }

    void SetBackground()
    {
        Common.AddHomeBackground(BgUIRoot);
        if (AssetBundleResource.IsEnable())
            BgLaceMesh.Material.Texture = AssetBundleResource.GetTexture("HomeBg", "home_lace");
    }

    void SetScenarioButton()
    {
        var texture = CommonResourceLoad.LoadTextureBin("/MAN_Scenario", target: null, isEncrypted: false);
        Common.SetTexture(ScenarioTexture.Get<Picture>(), texture);
        ScenarioTexture.SetActive(texture != null);
        ScenarioSprite.SetActive(texture == null);
    }

    IEnumerator StartScene()
    {
        yield return FadeFromBlack();
        CharaDeck.ExtraSerif();
        busy = false;

        // If a refresh has failed, wait until its error dialog is closed.
        while (CommonDialog.Instance.IsOpen())
            yield return null;

        // The player may have chosen to return to the title in that dialog.
        if (!IsLeaving)
            Ads_Manager.CheckUnacquired();
    }

    /// <summary>Tells the player that the event has ended in the meantime, then returns to the title.</summary>
    IEnumerator GoTitle()
    {
        busy = true;
        yield return NoticeDialog.Show(MessageId.EventEnded, MessageId.EventEndedBody);
        ExitScene(NextScene.Title);
    }

    void Open(NextScene next_scene)
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        ExitScene(next_scene);
    }

    void ExitScene(NextScene next_scene) => Exit(() => Move(next_scene));

    void Move(NextScene next_scene)
    {
        switch (next_scene)
        {
            case NextScene.Menu:
                MenuMain.in_Menu = false;
                NullScene.MoveNextScene("Menu");
                break;
            case NextScene.Gallery:
                NullScene.MoveNextScene("Gallery");
                break;
            case NextScene.SoundCollection:
                NullScene.MoveNextScene("SoundCollection");
                break;
            case NextScene.News:
                NewsMain.FromTitle = false;
                NullScene.MoveNextScene("News");
                break;
            case NextScene.Gift:
                NullScene.MoveNextScene("Present");
                break;
            case NextScene.FriendRequest:
                FriendMain.ExecMode = FriendMain.ExecModeT.Request;
                NullScene.MoveNextScene("FriendSelect");
                break;
            case NextScene.Event:
                StoryMain.SetStartEvent(EventId);
                NullScene.MoveNextScene("StorySelect");
                break;
            case NextScene.Title:
                NullScene.MoveNextRootScene("Title");
                break;
            case NextScene.Advertise:
                AdvertiseMain.designationID = advertiseId;
                NullScene.MoveNextRootScene("Advertise");
                break;
            case NextScene.Scenario:
                ScenarioMain.MoveFromHome = true;
                NullScene.MoveNextScene("ScenarioSelect");
                break;
            case NextScene.Mission:
                MissionPanelMain.FromTitle = false;
                NullScene.MoveNextScene("MissionPanel");
                break;
            case NextScene.Vote:
                NullScene.MoveNextScene("Vote");
                break;
            case NextScene.Bingo:
                NullScene.MoveNextScene("Bingo");
                break;
            case NextScene.Tower:
                NullScene.MoveNextScene("TowerMain");
                break;
        }
    }
}

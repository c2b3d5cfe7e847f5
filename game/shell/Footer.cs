using net;

namespace Velmira;

/// <summary>The five tabs at the bottom of the menu screens. Opening a tab clears the scene history.</summary>
public class Footer : ScreenBar
{
    public enum NextScene
    {
        Home,
        Team,
        Scenario,
        Gacha,
        Shop,
    }

    /// <summary>Sample number of new stories, shown on the badge when no player is logged in.</summary>
    const int SampleStoryCount = 22;

    /// <summary>The scenes opened by the tabs, in the order of <see cref="NextScene"/>.</summary>
    static readonly string[] TargetScenes = ["Home", "CharaMenu", "StorySelect", "GachaMenu", "Shop"];

    static readonly string[] TabTextures =
        ["MAN_footer_home2", "MAN_footer_team2", "MAN_footer_scenario2", "MAN_footer_gacha2", "MAN_footer_shop2"];

    static Footer? _Instance;

    /// <summary>The tabs, in the order of <see cref="NextScene"/>.</summary>
    public Collider[] Tabs;

    /// <summary>The two objects that form the badge on the Scenario tab.</summary>
    public SceneObject[] StoryBadge;

    public Label StoryCount;
    public SceneObject Campaign;
    public Label CampaignText;

    int StoryNewCnt;

    public static Footer Instance => SharedObject.Get(ref _Instance, static footer => footer.Initialize());

    protected override string BackgroundTextureName => "MAN_footer_panel2";

    protected override float HideDirection => -1;

    public void Open(bool button_enable)
    {
        StoryNewCnt = CountPlayableStories();
        UpdateTabs();
        UpdateStoryBadge();
        UpdateCampaign();
        foreach (var tab in Tabs)
            ShowButton(tab, button_enable);
        Show();
    }

    public void SetButtonEnable(bool enable)
    {
        foreach (var tab in Tabs)
            tab.Enabled = enable;
    }

    public void OnClickHomeButton() => OpenTab(NextScene.Home, "MENU");

    public void OnClickTeamButton() => OpenTab(NextScene.Team, "MENU", () => SceneCharaMenu.in_Team = false);

    public void OnClickScenarioButton() => OpenTab(NextScene.Scenario, "MENU", () =>
    {
        StoryMain.SetStartEvent(null);
        StoryMain.OnceInStory = false;
    });

    public void OnClickGachaButton() => OpenTab(NextScene.Gacha, "GACHA", () => GachaMenuMain.in_Gacha = false);

    public void OnClickShopButton() => OpenTab(NextScene.Shop, "MENU");

    static int CountPlayableStories()
    {
        if (!Logined.Instance.IsLogined)
            return SampleStoryCount;

        var stages = WebMasterData.Instance.Master?.masterStage;
        if (stages == null)
            return 0;

        int count = 0;
        foreach (var story in UserPrefs.Instance.User.StoryInfo)
        {
            if (story.state != StoryState.New || string.IsNullOrEmpty(story.storyId))
                continue;

            var stage = stages.Find(s => s.id == story.storyId);
            if (stage == null)
                Log.Line($"masterStage: id={story.storyId} NotFind!");
            else if (stage.IsInUse && HomeEvent.IsOpenNow(stage))
                count++;
        }

        return count;
    }

    void OpenTab(NextScene tab, string bgm, Action? beforeMove = null)
    {
        string target = TargetScenes[(int)tab];
        // Only the Scenario tab reopens its screen if it's already open.
        bool canOpen = tab == NextScene.Scenario || Scenes.Active != target;
        if (canOpen && !SceneMove)
            LeaveScreen(target, bgm, beforeMove);
    }

    /// <summary>Highlights the tab through which the player came to this screen.</summary>
    void UpdateTabs()
    {
        var sceneManager = SceneObject.Find<kx_SceneManager>();
        string? rootScene = sceneManager == null ? Scenes.Active : sceneManager.GetScene(0);

        for (int i = 0; i < Tabs.Length; i++)
        {
            bool isSelected = TargetScenes[i] == rootScene;
            string texture = isSelected ? TabTextures[i] + "_on" : TabTextures[i];
            Common.SetTexture(Tabs[i].Get<Picture>(), CommonResourceLoad.LoadTextureHeaderFooter(texture));
        }
    }

    void UpdateStoryBadge()
    {
        foreach (var part in StoryBadge)
            part.SetActive(StoryNewCnt > 0);
        StoryCount.Text = StoryNewCnt.ToString();
    }

    void UpdateCampaign()
    {
        int status = Scenes.Active == "Home" ? ShopData.SetCampaignInfo() : ShopData.CampaignT.None;
        Campaign.SetActive(status != ShopData.CampaignT.None);
        CampaignText.Text = status == ShopData.CampaignT.EndsSoon ? "キャンペーン中\nあと少し" : "キャンペーン中";
    }
}

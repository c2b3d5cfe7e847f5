namespace Velmira;

/// <summary>The idol menu with banners for the six card screens.</summary>
public class SceneCharaMenu : Component
{
    const int GreetingLineId = 14;

    /// <summary>Whether the greeting has been played since the player opened the menu from the footer.</summary>
    public static bool in_Team;

    public UiRoot Root;
    public Grid Grid;
    public UiCamera GridCamera;
    public Viewport GridViewport;
    public SceneObject[] AnchorArray = [];

    protected override void OnStart()
    {
        Resources.Collect();
        CardIcon.Instance.Prepare();
        Common.BringAnchorPosY(Root, GridViewport.TopLeft);
        Common.BringAnchorPosY(Root, GridViewport.BottomRight);
        ScrollViewGrid.InitView(Grid, GridCamera);
        SetupBanners();

        foreach (var anchor in AnchorArray)
            Common.BringAnchorPosY(Root, anchor);

        kx_uo.FadeIn();
        Bars.Open();
        Common.PlayBgm("MENU");

        if (!in_Team)
            CommonVoice.PlayNavi(GreetingLineId);
        in_Team = true;
    }

    public void PushTeam() => Open("CharaTeam");

    public void PushLesson() => Open("CharaLesson");

    public void PushEvolution() => Open("CharaEvolution");

    public void PushSale()
    {
        SceneCharaSale.UseTower = false;
        Open("CharaSale");
    }

    public void PushList() => Open("CharaList");

    public void PushBook() => Open("CharaBook");

    static void Open(string scene)
    {
        if (NullScene.IsMoving)
            return;
        Common.PlaySe("SE_OK");
        NullScene.MoveNextScene(scene);
    }

    /// <summary>Replaces the built-in banners with the downloaded ones.</summary>
    void SetupBanners()
    {
        var template = AssetBundleLoader.GetInstance().LoadAll<SceneObject>("TeamBanner")?.LastOrDefault();
        if (template == null)
            return;

        for (int i = 0; i < Grid.Self.ChildCount; i++)
        {
            var banner = Grid.Self.Child(i);
            var sprite = banner.Get<Sprite>();

            sprite.Atlas = template.Get<Sprite>().Atlas;
            sprite.SpriteName = $"CHA_teamtop_menu_{i}_AB";
            banner.Get<Button>().NormalSprite = sprite.SpriteName;
        }
    }
}

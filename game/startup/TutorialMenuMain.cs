using System.Collections;

namespace Velmira;

/// <summary>
/// The tutorial menu with three stages. After the last one, the team's leader greets the player, and the mascot Mofu
/// says goodbye.
/// </summary>
public class TutorialMenuMain : ScreenMain
{
    public enum MofuProcT
    {
        Tutorial1_1, Tutorial1_2, Tutorial2_1, Tutorial3_1, Tutorial4_1, Tutorial4_2, RewardCard,
        Ending1, Ending2, Ending3, Ending4, Ending5, Finish,
    }

    public class MofuSerifT
    {
        public string Serif = "";

        /// <summary>Whether a tap shows the next message. Otherwise, the player must choose a stage.</summary>
        public bool CR;
    }

    public Picture Bg;

    public SceneObject BannerRoot;
    public TutorialBanner[] Banners = [];

    /// <summary>Colors of the banners for completed and upcoming stages.</summary>
    public Color BannerClear = new(1, 1, 1), BannerStill = new(0, 0, 0);

    public SceneObject FullScreenButton;

    public SceneObject MofuRoot;
    public Label MofuText;
    public SceneObject MofuTextCR;
    public SceneObject BigMofuRoot;
    public Label BigMofuText;
    public SceneObject BigMofuTextCR;
    public int MofuMsgIdx = MessageId.FirstTutorialMenuLine;
    public int MofuMsgCnt = 12;
    public MofuSerifT[] MofuSerif = [];

    public SceneObject RewardCardRoot;

    /// <summary>Number of completed tutorial stages. Without a login, the value from the scene file is used.</summary>
    public int TutorialStep;

    MofuProcT MofuProc;

    protected override void OnStart()
    {
        Common.SetTexture(Bg, CommonResourceLoad.LoadTextureTitle("TTL_bg"));
        Common.PlayBgm("MENU");

        RewardCardRoot.SetActive(false);
        BigMofuRoot.SetActive(false);

        if (Logined.Instance.IsLogined)
        {
            for (int i = 0; i < MofuMsgCnt; i++)
                MofuSerif[i].Serif = Text(MofuMsgIdx + i);
            TutorialStep = UserPrefs.Instance.User.Profile.stepId;
        }

        MofuProc = TutorialStep switch
        {
            1 => MofuProcT.Tutorial2_1,
            2 => MofuProcT.Tutorial3_1,
            3 => MofuProcT.Tutorial4_1,
            _ => MofuProcT.Tutorial1_1,
        };

        SetHud(MofuProc);
        StartRoutine(FadeIn());
    }

    public void OnClickBanner()
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        StartRoutine(ClickBanner());
    }

    public void OnClickFullScreenButton()
    {
        if (busy)
            return;

        Common.PlaySe("SE_TAP");
        MofuProcT finishedStep = MofuProc;
        MofuProc++;

        switch (finishedStep)
        {
            case MofuProcT.Tutorial4_2:
                StartRoutine(ChangeWhileBlack(ShowRewardCard));
                break;
            case MofuProcT.RewardCard:
                StartRoutine(ChangeWhileBlack(ShowEnding));
                break;
            case MofuProcT.Ending5:
                Exit(static () => NullScene.MoveNextRootScene("LoginBonus"));
                break;
            default:
                SetHud(MofuProc);
                break;
        }
    }

    void SetHud(MofuProcT step)
    {
        var line = MofuSerif[(int)step];
        bool isEnding = step >= MofuProcT.Ending1;
        Label text = isEnding ? BigMofuText : MofuText;
        SceneObject continueSign = isEnding ? BigMofuTextCR : MofuTextCR;

        text.Text = line.Serif;
        continueSign.SetActive(line.CR);
        FullScreenButton.SetActive(isEnding || line.CR);

        if (BannerRoot.Active)
            UpdateBanners();
    }

    void UpdateBanners()
    {
        for (int i = 0; i < Banners.Length; i++)
        {
            Color color = GetBannerColor(i);
            Common.SetColorUIButton(Banners[i].Get<Button>(), color.R, color.G, color.B, color.A);
            Banners[i].Get<Collider>().Enabled = i == TutorialStep;
            Banners[i].Done.SetActive(i < TutorialStep);
        }
    }

    Color GetBannerColor(int index)
    {
        if (index == TutorialStep)
            return new Color(1, 1, 1);
        return index < TutorialStep ? BannerClear : BannerStill;
    }

    IEnumerator ClickBanner()
    {
        busy = true;
        yield return Wait.Seconds(TapDelay.Long);
        PazzleEntrance.StoryId = $"stg_50_{TutorialStep + 1:0000}";
        Log.Line("GoPazzle:stage=" + PazzleEntrance.StoryId);
        Exit(static () => NullScene.MoveNextScene("PazzleEntrance"));
    }

    /// <summary>Fades to black, calls the action and fades in again.</summary>
    IEnumerator ChangeWhileBlack(Action show)
    {
        busy = true;
        yield return FadeToBlack();
        show();
        yield return FadeIn();
    }

    /// <summary>Shows the card of the team's leader, who greets the player. There is no other reward.</summary>
    void ShowRewardCard()
    {
        BannerRoot.SetActive(false);
        MofuRoot.SetActive(false);
        RewardCardRoot.SetActive(true);
        FullScreenButton.SetActive(true);

        var leader = CharacterData.Instance.Team.Deck[0];
        var cardPicture = RewardCardRoot.GetInChildren<Picture>(includeHidden: true);
        cardPicture.Texture = CharacterData.Instance.GetCharaTexture(leader, CharacterData.CharaTexType.CARD);
        Common.PlaySe("GACHA_RARE_1");
    }

    void ShowEnding()
    {
        RewardCardRoot.SetActive(false);
        BigMofuRoot.SetActive(true);
        SetHud(MofuProc);
    }
}

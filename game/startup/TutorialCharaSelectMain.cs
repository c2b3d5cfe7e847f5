using System.Collections;
using System.Numerics;
using net;

namespace Velmira;

/// <summary>The screen where a new player chooses one of three idols.</summary>
public class TutorialCharaSelectMain : ScreenMain
{
    public enum MofuProcT
    {
        SelectIdol_1, SelectIdol_2, SelectIdol_3, SelectIdol_4, OkIdol, IdolName, OtherIdol,
    }

    /// <summary>Voice line that plays when an idol is chosen.</summary>
    public class VoiceInfoT
    {
        public string ClipName = "";
        public float Volume = 1;
    }

    const float VoiceDelay = 0.4f;

    // The chosen idol is drawn in front of the others.
    const int NormalDepth = -10, ChosenDepth = -4;

    public Picture Bg;

    public IdolChoice[] Chara = [];

    public string[] CardId = [];
    public string[] CharaName = [];
    public string[] CharaSerif = [];
    public VoiceInfoT[] CharaVoice = [];

    /// <summary>Position to which the chosen idol moves.</summary>
    public Vector3 DecidePos;

    public float DecideScale = 1;
    public float DecideTime = 0.3f;

    public CharacterWindow CharaWindow;

    /// <summary>Description of the tapped idol, shown in the card window.</summary>
    public Label Profile;

    public SceneObject Buttons;
    public SceneObject Balloon;
    public Label BalloonName;
    public Label BalloonSerif;

    /// <summary>Invisible button that advances to the next line spoken by Mofu, the game's mascot.</summary>
    public SceneObject FullScreenButton;

    public Label MofuText;
    public SceneObject MofuTextCR;
    public int MofuMsgIdx = MessageId.FirstIdolChoiceLine;
    public string[] MofuSerifs = ["", "", "", "", "", "", ""];

    MofuProcT MofuProc;
    int SelectChara;
    bool WebAPIDone;
    bool WebAPIOk;

    static bool IsLogined => Logined.Instance.IsLogined;

    protected override void OnStart()
    {
        Common.SetTexture(Bg, CommonResourceLoad.LoadTextureTitle("TTL_bg"));
        if (IsLogined)
        {
            SetTexts();
            LoadIdols();
        }

        SetHud(MofuProc);
        StartRoutine(FadeIn());
    }

    public void OnClickChara(SceneObject chara)
    {
        if (busy)
            return;
        Common.PlaySe("SE_TAP");
        SelectChara = chara.Index;
        StartRoutine(GoToStep(MofuProcT.OkIdol));
    }

    public void OnClickOkButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_OK");
        StartRoutine(ClickOk());
    }

    public void OnClickCancelButton()
    {
        if (busy)
            return;
        Common.PlaySe("SE_CANCEL");
        StartRoutine(GoToStep(MofuProcT.SelectIdol_4));
    }

    public void OnClickFullScreenButton()
    {
        if (busy)
            return;

        Common.PlaySe("SE_TAP");
        if (MofuProc == MofuProcT.OtherIdol)
            StartRoutine(CallTutorialFirst());
        else
            SetHud(MofuProc + 1);
    }

    void SetTexts()
    {
        for (int i = 0; i < MofuSerifs.Length; i++)
            MofuSerifs[i] = Text(MofuMsgIdx + i);
        for (int i = 0; i < CharaSerif.Length; i++)
            CharaSerif[i] = Text(MessageId.FirstIdolGreeting + i);
    }

    /// <summary>Replaces the idols from the scene file with those from the game configuration.</summary>
    void LoadIdols()
    {
        if (GameConfig.GetText("init_card")?.Split(',') is { Length: 3 } ids)
            CardId = ids;
        for (int i = 0; i < Chara.Length; i++)
        {
            Texture texture = CharacterData.LoadCharaTexture(CardId[i], CharacterData.CharaTexType.WHOLE);
            Common.SetTrimmingTexture(holder: null, Chara[i].Picture, texture, Common.CHAR_ORIGIN_SIZE, offset_x: 0, offset_y: 0);
        }
    }

    /// <summary>Shows the text and the objects of a step.</summary>
    void SetHud(MofuProcT step)
    {
        MofuProc = step;
        MofuText.Text = GetMofuLine(step);
        bool canTapToContinue = step is <= MofuProcT.SelectIdol_3 or MofuProcT.IdolName;
        MofuTextCR.SetActive(canTapToContinue);

        // In the last step, the chosen idol and her speech bubble stay visible.
        if (step == MofuProcT.OtherIdol)
            return;

        bool mustConfirm = step == MofuProcT.OkIdol;
        bool isIdolSpeaking = step == MofuProcT.IdolName;
        Buttons.SetActive(mustConfirm);
        CharaWindow.Self.SetActive(mustConfirm);
        Balloon.SetActive(isIdolSpeaking);
        FullScreenButton.SetActive(canTapToContinue);

        UpdateIdols(step);
        if (mustConfirm)
            ShowChosenCard();
        else if (isIdolSpeaking)
            IntroduceIdol();
    }

    /// <summary>Sets the drawing order of the idols and whether they can be tapped.</summary>
    void UpdateIdols(MofuProcT step)
    {
        bool hasChosenIdol = step > MofuProcT.SelectIdol_4;
        bool canTapIdols = step == MofuProcT.SelectIdol_4;
        for (int i = 0; i < Chara.Length; i++)
        {
            if (!hasChosenIdol)
                Chara[i].Picture.Depth = NormalDepth - i;
            Chara[i].Collider.Enabled = canTapIdols;
        }
    }

    void ShowChosenCard()
    {
        Chara[SelectChara].Picture.Depth = ChosenDepth;
        CharaWindow.Setup(CardId[SelectChara], CharacterData.CharaTexType.ICON);
        Profile.Text = CharaWindow.Chara.Profile;
    }

    void IntroduceIdol()
    {
        BalloonName.Text = CharaName[SelectChara];
        BalloonSerif.Text = CharaSerif[SelectChara];
        StartCharaTween();
    }

    string GetMofuLine(MofuProcT step)
    {
        string line = MofuSerifs[(int)step];
        if (step == MofuProcT.IdolName)
            return line.Replace("{0}", CharaName[SelectChara]);
        if (step is not (MofuProcT.SelectIdol_1 or MofuProcT.SelectIdol_2))
            return line;

        string playerName = Label.Escape(UserPrefs.Instance.User.Profile.name ?? "");
        return line.Replace("{0}", $"[ff46eb]{playerName}[-]");
    }

    /// <summary>Moves the chosen idol to the front and fades out the others.</summary>
    void StartCharaTween()
    {
        for (int i = 0; i < Chara.Length; i++)
        {
            if (i == SelectChara)
            {
                TweenPosition.Begin(Chara[i].Self, DecideTime, DecidePos);
                TweenScale.Begin(Chara[i].Self, DecideTime, new Vector3(DecideScale));
            }
            else
            {
                TweenAlpha.Begin(Chara[i].Picture.Self, 2 * DecideTime, 0);
            }
        }
    }

    IEnumerator GoToStep(MofuProcT step)
    {
        busy = true;
        yield return Wait.Seconds(TapDelay.Long);
        SetHud(step);
        busy = false;
    }

    IEnumerator ClickOk()
    {
        busy = true;
        yield return Wait.Seconds(TapDelay.Long);
        SetHud(MofuProcT.IdolName);
        yield return Wait.Seconds(VoiceDelay);

        var source = Get<AudioSource>();
        source.Clip = CommonResourceLoad.LoadVoice(CharaVoice[SelectChara].ClipName);
        source.Volume = CharaVoice[SelectChara].Volume;
        source.Play();
        busy = false;
    }

    /// <summary>Sends the choice to the server, then loads the player's new data.</summary>
    IEnumerator CallTutorialFirst()
    {
        busy = true;
        if (IsLogined)
            yield return SendChoice();
        yield return UserPrefs.Instance.FetchProfile();
        Exit(static () => NullScene.MoveNextRootScene("TutorialMenu"));
    }

    /// <summary>Sends the choice. Repeats the request until it succeeds.</summary>
    IEnumerator SendChoice()
    {
        WebAPIOk = false;
        while (!WebAPIOk)
        {
            WebAPIDone = false;
            WebAPI.UserModifyStep(UserModifyStepCallback, stepId: 0, $"tutorial_card_set_{SelectChara + 1}");
            while (!WebAPIDone)
                yield return null;
        }
    }

    public void UserModifyStepCallback(ResponseUserModifyStep response, int code)
    {
        WebAPIOk = code == 0 && response.statusCode == 0;
        WebAPIDone = WebAPIOk;
        if (!WebAPIOk)
            WebApiErrorDialogCommand.Instance.SetResendAction(() => WebAPIDone = true);
    }
}

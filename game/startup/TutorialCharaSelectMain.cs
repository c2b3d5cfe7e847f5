using System.Collections;
using System.Numerics;
using net;

namespace Velmira;

/// <summary>Mofu lets a new player choose a first idol out of three.</summary>
public class TutorialCharaSelectMain : ScreenMain
{
    public enum MofuProcT
    {
        SelectIdol_1, SelectIdol_2, SelectIdol_3, SelectIdol_4, OkIdol, IdolName, OtherIdol,
    }

    /// <summary>What an idol says when she is chosen.</summary>
    public class VoiceInfoT
    {
        public string ClipName = "";
        public float Volume = 1;
    }

    const float TapDelay = 0.2f, VoiceDelay = 0.4f;

    public Picture Bg;

    public IdolChoice[] Chara = [];

    public string[] CardId = [];
    public string[] CharaName = [];
    public string[] CharaSerif = [];
    public VoiceInfoT[] CharaVoice = [];

    /// <summary>Where the chosen idol goes.</summary>
    public Vector3 DecidePos;

    public float DecideScale = 1;
    public float DecideTime = 0.3f;

    public CharacterWindow CharaWindow;
    public SceneObject Buttons;
    public SceneObject Balloon;
    public Label BalloonName;
    public Label BalloonSerif;

    /// <summary>Goes on while Mofu talks.</summary>
    public SceneObject FullScreenButton;

    public Label MofuText;
    public SceneObject MofuTextCR;
    public int MofuMsgIdx = 44;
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
            SetTexts();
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
        if (GameConfig.GetText("init_card")?.Split(',') is { Length: 3 } ids)
            CardId = ids;
        for (int i = 0; i < Chara.Length; i++)
            Common.SetTrimmingTexture(null, Chara[i].Picture, CharacterData.LoadCharaTexture(CardId[i], CharacterData.CharaTexType.WHOLE), Common.CHAR_ORIGIN_SIZE, 0, 0);
    }

    /// <summary>Says the step's line and shows what belongs to it.</summary>
    void SetHud(MofuProcT step)
    {
        MofuProc = step;
        MofuText.Text = GetSerif(step);
        MofuTextCR.SetActive(step is <= MofuProcT.SelectIdol_3 or MofuProcT.IdolName);
        if (step == MofuProcT.OtherIdol)
            return;
        bool choosing = step <= MofuProcT.SelectIdol_4;
        for (int i = 0; i < Chara.Length; i++)
        {
            if (choosing)
                Chara[i].Picture.Depth = -10 - i;
            Chara[i].Collider.Enabled = step == MofuProcT.SelectIdol_4;
        }
        Buttons.SetActive(step == MofuProcT.OkIdol);
        CharaWindow.Self.SetActive(step == MofuProcT.OkIdol);
        Balloon.SetActive(step == MofuProcT.IdolName);
        FullScreenButton.SetActive(step is <= MofuProcT.SelectIdol_3 or MofuProcT.IdolName);
        if (step == MofuProcT.OkIdol)
        {
            Chara[SelectChara].Picture.Depth = -4;
            CharaWindow.Setup(CardId[SelectChara], CharacterData.CharaTexType.ICON);
        }
        else if (step == MofuProcT.IdolName)
        {
            BalloonName.Text = CharaName[SelectChara];
            BalloonSerif.Text = CharaSerif[SelectChara];
            StartCharaTween();
        }
    }

    string GetSerif(MofuProcT step)
    {
        string serif = MofuSerifs[(int)step];
        return step switch
        {
            MofuProcT.SelectIdol_1 or MofuProcT.SelectIdol_2 => serif.Replace("{0}", $"[ff46eb]{Label.Plain(UserPrefs.Instance.User.Profile.name ?? "")}[-]"),
            MofuProcT.IdolName => serif.Replace("{0}", CharaName[SelectChara]),
            _ => serif,
        };
    }

    /// <summary>The chosen idol comes forward; the others leave.</summary>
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
        yield return Wait.Seconds(TapDelay);
        SetHud(step);
        busy = false;
    }

    IEnumerator ClickOk()
    {
        busy = true;
        yield return Wait.Seconds(TapDelay);
        SetHud(MofuProcT.IdolName);
        yield return Wait.Seconds(VoiceDelay);
        var source = Get<AudioSource>();
        source.Clip = CommonResourceLoad.LoadVoice(CharaVoice[SelectChara].ClipName);
        source.Volume = CharaVoice[SelectChara].Volume;
        source.Play();
        busy = false;
    }

    /// <summary>Tells the server the choice, and takes the player's new state from it.</summary>
    IEnumerator CallTutorialFirst()
    {
        busy = true;
        do
        {
            WebAPIDone = WebAPIOk = !IsLogined;
            if (IsLogined)
                WebAPI.UserModifyStep(UserModifyStepCallback, 0, $"tutorial_card_set_{SelectChara + 1}");
            while (!WebAPIDone)
                yield return null;
        }
        while (!WebAPIOk);

        yield return UserPrefs.Instance.FetchProfile();
        Exit(static () => NullScene.MoveNextRootScene("TutorialMenu"));
    }

    public void UserModifyStepCallback(ResponseUserModifyStep response, int code)
    {
        WebAPIOk = code == 0 && response.statusCode == 0;
        WebAPIDone = WebAPIOk;
        if (!WebAPIOk)
            WebApiErrorDialogCommand.Instance.SetResendAction(() => WebAPIDone = true);
    }
}

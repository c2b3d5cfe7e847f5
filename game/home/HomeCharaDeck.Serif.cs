using System.Numerics;
using kxpackage;

namespace Velmira;

/// <summary>The lines of the idols: one for each tap, and the greetings of the day.</summary>
public partial class HomeCharaDeck
{
    public enum SerifTypeT
    {
        Normal = 1,
        Login,
        GoodMorning,
        GoodAfternoon,
        SnackTime,
        GoodEvening,
        GoodNight,
        LevelMax,
        LuckMax,
    }

    const string HOME_DAILY_SERIF = "HomeDailySerif";
    const char Separator = '@';
    const int FirstExtra = (int)SerifTypeT.Login, LastExtra = (int)SerifTypeT.GoodNight;

    /// <summary>The login line was due in this run of the game.</summary>
    static bool extraSerifLoginDone;

    /// <summary>The speech bubble.</summary>
    public SceneObject CharaSerif;
    public Label SerifName, SerifText;

    public float SerifDspTime = 5;

    /// <summary>Where the bubble stands for each slot of the team; the first also for an idol alone.</summary>
    public Vector3[] SerifPos = [];

    public SceneObject SerifTail;

    /// <summary>Where its tail points to the idol of each slot.</summary>
    public float[] SerifTailX = [];

    /// <summary>Greetings that were heard today, by line type.</summary>
    readonly bool[] extraSerifDone = new bool[LastExtra + 1];

    /// <summary>The line that an idol says to every tap of this visit; -1 before the first.</summary>
    readonly int[] CharaSerifIdx = [-1, -1, -1];

    bool ExecSerifDsp;
    float SerifDspTimer;

    string LeaderId => Data.CharaDeck[0].CharaId;

    /// <summary>Forgets which greetings were heard today.</summary>
    public static void DeleteSaveData() => Prefs.Delete(HOME_DAILY_SERIF);

    /// <summary>The leader greets: by the time of day, once each, or else once after the start of the game.</summary>
    public void ExtraSerif()
    {
        if (!Data.IsCharaDeckOk)
            return;
        if (!TryReadExtraSerif())
        {
            Array.Clear(extraSerifDone);
            SaveExtraSerif();
        }
        bool loginDone = extraSerifLoginDone;
        extraSerifLoginDone = true;
        if (!ChkExtraTimeSerif() && !loginDone)
            OnSerif(0, SerifTypeT.Login);
    }

    /// <param name="area">The touch area below the idol.</param>
    public void OnClickChara(SceneObject area) => OnSerif(area.Parent.Index, SerifTypeT.Normal);

    /// <summary>The bubble has come, or gone.</summary>
    public void OnFinishSerif()
    {
        if (!ExecSerifDsp)
            CharaSerif.SetActive(false);
    }

    void InitSerif()
    {
        CharaSerif.Get<TweenAlpha>().Enabled = false;
        CharaSerif.SetActive(false);
    }

    /// <returns>False when the idol has nothing to say.</returns>
    bool OnSerif(int slot, SerifTypeT type)
    {
        var idol = Data.CharaDeck[slot];
        var lines = idol.Serif.FindAll(line => line.Type == (int)type);
        string text = "";
        if (type == SerifTypeT.Normal)
        {
            if (lines.Count > 0)
            {
                if (CharaSerifIdx[slot] < 0)
                    CharaSerifIdx[slot] = Rng.Range(0, lines.Count);
                text = lines[CharaSerifIdx[slot]].Serif;
            }
            PlayVoice(idol);
        }
        else if (lines.Count > 0 && (int)type is >= FirstExtra and <= LastExtra)
        {
            text = lines[Rng.Range(0, lines.Count)].Serif;
        }
        else
        {
            return false;
        }
        ShowSerif(ViewMode == ViewModeT.Solo ? 0 : slot, idol.Name, text);
        return true;
    }

    /// <summary>A voice that speaks already is not interrupted by the same words.</summary>
    void PlayVoice(HomeData.CharaDeckT idol)
    {
        if (idol.Voice == null)
        {
            Common.PlaySe("SE_TAP");
            return;
        }
        if (VoiceAudio.IsPlaying && VoiceAudio.Clip == idol.Voice)
            return;
        VoiceAudio.Clip = idol.Voice;
        VoiceAudio.Volume = UserPrefs.Instance.User.VoiceVolume / 5f;
        VoiceAudio.Play();
    }

    void ShowSerif(int slot, string name, string text)
    {
        CharaSerif.Position = SerifPos[slot];
        SerifTail.Position = SerifTail.Position with { X = SerifTailX[slot] };
        SerifName.Text = name;
        SerifText.Text = text;
        CharaSerif.SetActive(true);
        CharaSerif.Get<AnimPlayer>().Play();
        CharaSerif.Fade(1, 1, 0.05f);
        SerifDspTimer = 0;
        ExecSerifDsp = true;
    }

    void UpdateSerifTimer()
    {
        if (!ExecSerifDsp)
            return;
        SerifDspTimer += Clock.Delta;
        if (SerifDspTimer > SerifDspTime)
            DeleteSerif();
    }

    void DeleteSerif()
    {
        ExecSerifDsp = false;
        if (CharaSerif.Active && !CharaSerif.Get<TweenAlpha>().Enabled)
            CharaSerif.Fade(1, 0, 0.2f);
    }

    bool ChkExtraTimeSerif()
    {
        SerifTypeT? due = DateTimeHelper.JstNow().Hour switch
        {
            6 or 7 => SerifTypeT.GoodMorning,
            11 or 12 => SerifTypeT.GoodAfternoon,
            15 => SerifTypeT.SnackTime,
            18 or 19 => SerifTypeT.GoodEvening,
            22 or 23 => SerifTypeT.GoodNight,
            _ => null,
        };
        if (due is not { } type || extraSerifDone[(int)type])
            return false;
        extraSerifDone[(int)type] = true;
        SaveExtraSerif();
        return OnSerif(0, type);
    }

    /// <returns>False for the record of another day or leader, and for a damaged one.</returns>
    bool TryReadExtraSerif()
    {
        string[] fields = Prefs.GetString(HOME_DAILY_SERIF).Split(Separator);
        if (fields.Length < LastExtra + 1 || fields[0] != DateTimeHelper.Today || fields[1] != LeaderId)
            return false;
        for (int type = FirstExtra; type <= LastExtra; type++)
            extraSerifDone[type] = fields[type] != "0";
        return true;
    }

    void SaveExtraSerif()
    {
        var flags = extraSerifDone[FirstExtra..].Select(static done => done ? "1" : "0");
        string text = string.Concat(flags.Prepend(LeaderId).Prepend(DateTimeHelper.Today).Select(static field => field + Separator));
        Log.Line($"SaveExtraSerif()={text}");
        Prefs.Set(HOME_DAILY_SERIF, text);
        Prefs.Save();
    }
}

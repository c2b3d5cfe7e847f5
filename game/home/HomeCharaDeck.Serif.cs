using System.Numerics;
using kxpackage;

namespace Velmira;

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

    /// <summary>
    /// Preference key for the greetings shown today. The value contains the date, the leader's ID and a flag for each
    /// greeting. The flags start at index 2, so the index of each flag is the greeting's <see cref="SerifTypeT"/>.
    /// </summary>
    const string HOME_DAILY_SERIF = "HomeDailySerif";
    const char Separator = '@';
    const int FirstGreeting = (int)SerifTypeT.Login, LastGreeting = (int)SerifTypeT.GoodNight;

    /// <summary>Whether the player has already visited the home screen since the game started.</summary>
    static bool extraSerifLoginDone;

    /// <summary>The speech bubble.</summary>
    public SceneObject CharaSerif;
    public Label SerifName, SerifText;

    public float SerifDspTime = 5;

    /// <summary>Position of the speech bubble for each slot. The first is also used in the solo view.</summary>
    public Vector3[] SerifPos = [];

    public SceneObject SerifTail;

    /// <summary>Horizontal position of the bubble's tail for each slot.</summary>
    public float[] SerifTailX = [];

    /// <summary>Whether each greeting has been shown today, indexed by <see cref="SerifTypeT"/>.</summary>
    readonly bool[] extraSerifDone = new bool[LastGreeting + 1];

    /// <summary>Index of the line that each idol says when tapped, picked on the first tap. −1 until then.</summary>
    readonly int[] CharaSerifIdx = [-1, -1, -1];

    bool ExecSerifDsp;
    float SerifDspTimer;

    string LeaderId => Data.CharaDeck[0].CharaId;

    /// <summary>Deletes the saved information about which greetings have been shown today.</summary>
    public static void DeleteSaveData() => Prefs.Delete(HOME_DAILY_SERIF);

    /// <summary>
    /// Shows the leader's greeting for the time of day if there is one that hasn't been shown today. Otherwise, shows
    /// the login greeting, but only on the first visit since the game started.
    /// </summary>
    public void ExtraSerif()
    {
        if (!Data.IsCharaDeckOk)
            return;

        if (!TryLoadTodaysGreetings())
        {
            Array.Clear(extraSerifDone);
            SaveExtraSerif();
        }

        bool isFirstVisit = !extraSerifLoginDone;
        extraSerifLoginDone = true;

        bool hasGreeted = TryShowTimeGreeting();
        if (isFirstVisit && !hasGreeted)
            TryShowGreeting(SerifTypeT.Login);
    }

    /// <param name="area">The tapped area, which is a child of the idol.</param>
    public void OnClickChara(SceneObject area) => ShowLineOnTap(area.Parent.Index);

    /// <summary>Called when the speech bubble has faded in or out.</summary>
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

    void ShowLineOnTap(int slot)
    {
        var idol = Data.CharaDeck[slot];
        string line = ChooseLine(slot);
        PlayVoice(idol);

        // In the solo view, the idol is in the center, like the one in the first slot of the team view.
        int bubbleSlot = ViewMode == ViewModeT.Solo ? 0 : slot;
        ShowSpeechBubble(bubbleSlot, idol.Name, line);
    }

    /// <summary>
    /// Returns the line that an idol says when tapped, or "" if she has none. The line is picked at random on the first
    /// tap and stays the same afterwards.
    /// </summary>
    string ChooseLine(int slot)
    {
        var lines = FindLines(Data.CharaDeck[slot], SerifTypeT.Normal);
        if (lines.Count == 0)
            return "";

        if (CharaSerifIdx[slot] < 0)
            CharaSerifIdx[slot] = Rng.Range(0, lines.Count);
        return lines[CharaSerifIdx[slot]].Serif;
    }

    /// <summary>Shows a random greeting of the given type. Returns false if the leader has none.</summary>
    bool TryShowGreeting(SerifTypeT type)
    {
        var leader = Data.CharaDeck[0];
        var lines = FindLines(leader, type);
        if (lines.Count == 0)
            return false;

        ShowSpeechBubble(0, leader.Name, lines[Rng.Range(0, lines.Count)].Serif);
        return true;
    }

    static List<HomeData.CharaSerifT> FindLines(HomeData.CharaDeckT idol, SerifTypeT type) => idol.Serif.FindAll(line => line.Type == (int)type);

    /// <summary>Plays the idol's voice unless it is already playing. If she has no voice, plays a tap sound.</summary>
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
        VoiceAudio.Volume = UserPrefs.Instance.User.VoiceVolume / (float)UserData.MaxVolume;
        VoiceAudio.Play();
    }

    void ShowSpeechBubble(int slot, string name, string text)
    {
        CharaSerif.Position = SerifPos[slot];
        SerifTail.Position = SerifTail.Position with { X = SerifTailX[slot] };
        SerifName.Text = name;
        SerifText.Text = text;

        CharaSerif.SetActive(true);
        CharaSerif.Get<AnimPlayer>().Play();

        StopFadeOut();
        SerifDspTimer = 0;
        ExecSerifDsp = true;
    }

    void UpdateSpeechTimer()
    {
        if (!ExecSerifDsp)
            return;
        SerifDspTimer += Clock.Delta;
        if (SerifDspTimer > SerifDspTime)
            DeleteSerif();
    }

    /// <summary>Makes the bubble opaque again if the previous line is still fading out.</summary>
    void StopFadeOut() => CharaSerif.Fade(from: 1, to: 1, seconds: 0.05f);

    void DeleteSerif()
    {
        ExecSerifDsp = false;
        if (CharaSerif.Active && !CharaSerif.Get<TweenAlpha>().Enabled)
            CharaSerif.Fade(from: 1, to: 0, seconds: 0.2f);
    }

    /// <summary>Shows the greeting for the time of day, unless there is none or it has been shown today.</summary>
    bool TryShowTimeGreeting()
    {
        if (GetGreetingForHour(DateTimeHelper.JstNow().Hour) is not { } greeting)
            return false;
        if (extraSerifDone[(int)greeting])
            return false;

        extraSerifDone[(int)greeting] = true;
        SaveExtraSerif();
        return TryShowGreeting(greeting);
    }

    static SerifTypeT? GetGreetingForHour(int hour) => hour switch
    {
        6 or 7 => SerifTypeT.GoodMorning,
        11 or 12 => SerifTypeT.GoodAfternoon,
        15 => SerifTypeT.SnackTime,
        18 or 19 => SerifTypeT.GoodEvening,
        22 or 23 => SerifTypeT.GoodNight,
        _ => null,
    };

    /// <summary>
    /// Loads the list of greetings shown today. Returns false if the saved text is corrupted or from another day or
    /// leader.
    /// </summary>
    bool TryLoadTodaysGreetings()
    {
        string[] fields = Prefs.GetString(HOME_DAILY_SERIF).Split(Separator);
        if (fields.Length <= LastGreeting)
            return false;

        string savedDate = fields[0], savedLeaderId = fields[1];
        if (savedDate != DateTimeHelper.Today || savedLeaderId != LeaderId)
            return false;

        // The first greeting is type 2, so the flags directly follow the date and the leader.
        for (int type = FirstGreeting; type <= LastGreeting; type++)
            extraSerifDone[type] = fields[type] != "0";
        return true;
    }

    void SaveExtraSerif()
    {
        string text = $"{DateTimeHelper.Today}{Separator}{LeaderId}{Separator}";
        for (int type = FirstGreeting; type <= LastGreeting; type++)
            text += (extraSerifDone[type] ? "1" : "0") + Separator;

        Log.Line($"SaveExtraSerif()={text}");
        Prefs.Set(HOME_DAILY_SERIF, text);
        Prefs.Save();
    }
}

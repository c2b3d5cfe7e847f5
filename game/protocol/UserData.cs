using System.Globalization;
using net;

namespace Velmira;

/// <summary>
/// The player: what the server last told, and the few values that only this device keeps. Only those are saved.
/// </summary>
public class UserData
{
    public const string DIV_C = "<[@]>";

    public string LoginId = "", UserId = "", UUId = "";
    public long AccountId;
    public int LoginCount;
    public DateTime LastLoginDate = DateTime.Now;
    public int AgeRegisterDone;
    public int BGMVolume = 3, SEVolume = 3, VoiceVolume = 3;

    public int CardBoxMax, StaminaMax, FriendMax, ExperienceMax;

    /// <summary>As the server counts them.</summary>
    public int PresentCount;

    public int NoticeCount, FriendReceiveCount;
    public int ScenarioVersion, TotalScoreAttackPoint;

    public ProfileInfo Profile = new();
    public ResourceInfo Resource = new();
    public List<ItemInfo> ItemInfo = [];
    public List<CardInfo> CardInfo = [];
    public List<TeamInfo> TeamInfo = [];
    public List<StoryInfo> StoryInfo = [];
    public List<GalleryInfo> GalleryInfo = [];
    public List<SoundCollectionInfo> SoundCollectionInfo = [];
    public List<TitleInfo> TitleInfo = [];
    public List<EventScoreInfo> EventScoresInfo = [];
    public List<NoticeInfo> NoticeInfo = [];
    public List<OtherProfileInfo> OtherProfileInfo = [];
    public List<PresentInfo> PresentInfo = [];
    public SnsRecoverInfo SnsRecoverInfo = new();
    public List<string> AdvertisementId = [];
    public List<string> GachaId = [];
    public string? inheritCode;
    public int adsCount;
    public List<ChapterInfo> ChapterInfo = [];
    public int bingoState;
    public List<MissionInfo> MissionInfo = [];
    public List<PurchaseBonusInfo> PurchaseBonusInfo = [];

    public string GetDataString() => string.Concat(new[]
    {
        "", LoginId, UserId, UUId, "", Format(AgeRegisterDone), Format(AccountId), Format(LoginCount),
        Format(LastLoginDate.ToBinary()), Format(BGMVolume), Format(SEVolume), Format(VoiceVolume),
    }.Select(field => field + DIV_C));

    /// <summary>Takes over all of the text or, when it is damaged, nothing.</summary>
    /// <exception cref="FormatException">A field is missing or no number.</exception>
    public void SetDataString(string str)
    {
        string[] fields = str.Split(DIV_C);
        if (fields.Length < 2) return;
        if (fields.Length < 12) throw new FormatException($"{fields.Length} fields");

        _ = int.TryParse(fields[5], NumberStyles.AllowLeadingSign, null, out int age);
        long account = ParseLong(fields[6]);
        var lastLogin = ParseDate(fields[8]);
        int count = ParseInt(fields[7]), bgm = ParseVolume(fields[9]), se = ParseVolume(fields[10]), voice = ParseVolume(fields[11]);

        (LoginId, UserId, UUId) = (fields[1], fields[2], fields[3]);
        (AgeRegisterDone, AccountId, LoginCount, LastLoginDate) = (age, account, count, lastLogin);
        (BGMVolume, SEVolume, VoiceVolume) = (bgm, se, voice);
    }

    /// <exception cref="FormatException">The text holds no date.</exception>
    internal static DateTime ParseDate(string text)
    {
        try
        {
            return DateTime.FromBinary(ParseLong(text));
        }
        catch (ArgumentException e)
        {
            throw new FormatException($"{text} is no date", e);
        }
    }

    internal static string Format(long value) => value.ToString();

    static int ParseVolume(string text) => Math.Clamp(ParseInt(text), 0, 5);

    static int ParseInt(string text) => checked((int)ParseLong(text));

    static long ParseLong(string text) => long.Parse(text, NumberStyles.AllowLeadingSign);
}

using System.Globalization;
using net;

namespace Velmira;

/// <summary>
/// The player's data. Only the account and the settings are saved on this device. The server stores the rest.
/// </summary>
public class UserData
{
    public const string DIV_C = InputRules.SaveSeparator;
    public const int MaxVolume = 5;
    const int FieldCount = 12;

    public string LoginId = "", UserId = "", UUId = "";
    public long AccountId;
    public int LoginCount;
    public DateTime LastLoginDate = DateTime.Now;
    public int AgeRegisterDone;
    public int BGMVolume = 3, SEVolume = 3, VoiceVolume = 3;

    public int CardBoxMax, StaminaMax, FriendMax, ExperienceMax;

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

    /// <summary>Returns the fields as text for the save.</summary>
    public string GetDataString()
    {
        const string Unused = "";
        string[] fields =
        [
            Unused, LoginId, UserId, UUId, Unused, Format(AgeRegisterDone), Format(AccountId), Format(LoginCount),
            Format(LastLoginDate.ToBinary()), Format(BGMVolume), Format(SEVolume), Format(VoiceVolume),
        ];
        return string.Concat(fields.Select(field => field + DIV_C));
    }

    /// <summary>Loads the saved values. Changes none of them if the text is empty or invalid.</summary>
    /// <exception cref="FormatException">A field is missing or isn't a number.</exception>
    public void SetDataString(string str)
    {
        string[] fields = str.Split(DIV_C);
        if (fields.Length < 2) return;
        if (fields.Length < FieldCount) throw new FormatException($"Expected {FieldCount} fields, found {fields.Length}.");

        // Parse all numbers before changing anything, because an invalid number throws. Only ageRegisterDone may be
        // invalid: it becomes 0, so the shop asks for the date of birth again.
        int ageRegisterDone = ParseIntOrZero(fields[5]);
        long accountId = ParseLong(fields[6]);
        DateTime lastLoginDate = ParseDate(fields[8]);
        int loginCount = ParseInt(fields[7]);
        int bgmVolume = ParseVolume(fields[9]), seVolume = ParseVolume(fields[10]), voiceVolume = ParseVolume(fields[11]);

        LoginId = fields[1];
        UserId = fields[2];
        UUId = fields[3];
        AgeRegisterDone = ageRegisterDone;
        AccountId = accountId;
        LoginCount = loginCount;
        LastLoginDate = lastLoginDate;
        BGMVolume = bgmVolume;
        SEVolume = seVolume;
        VoiceVolume = voiceVolume;
    }

    /// <exception cref="FormatException">The text isn't a date.</exception>
    internal static DateTime ParseDate(string text)
    {
        try
        {
            return DateTime.FromBinary(ParseLong(text));
        }
        catch (ArgumentException e)
        {
            throw new FormatException($"{text} isn't a valid date.", e);
        }
    }

    internal static string Format(long value) => value.ToString();

    static int ParseVolume(string text) => Math.Clamp(ParseInt(text), 0, MaxVolume);

    static int ParseIntOrZero(string text) => int.TryParse(text, NumberStyles.AllowLeadingSign, null, out int value) ? value : 0;

    static int ParseInt(string text) => checked((int)ParseLong(text));

    static long ParseLong(string text) => long.Parse(text, NumberStyles.AllowLeadingSign);
}

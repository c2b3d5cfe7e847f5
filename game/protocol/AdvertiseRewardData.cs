namespace Velmira;

/// <summary>Pending reward for a watched video ad. Saved until the server has credited it.</summary>
public class AdvertiseRewardData
{
    public enum RewardTypes
    {
        None,
        Stamina,
        SkillItem,
    }

    public const string DIV_C = InputRules.SaveSeparator;

    public RewardTypes RewardType;
    public string AdsCode = "";
    public long ErrorTime, RetryTime;

    public string GetDataString() =>
        $"{(int)RewardType}{DIV_C}{AdsCode}{DIV_C}{ErrorTime}{DIV_C}{RetryTime}{DIV_C}";

    /// <exception cref="FormatException">A numeric field isn't a valid number.</exception>
    public void SetDataString(string str)
    {
        string[] fields = str.Split(DIV_C);
        if (fields.Length < 2) return;

        string GetField(int index) => index < fields.Length ? fields[index] : "";
        long ParseNumber(string field) => field == "" ? 0 : long.Parse(field);

        // Parse all fields first, so that nothing changes if one of them is invalid.
        var type = (RewardTypes)ParseNumber(GetField(0));
        string adsCode = GetField(1);
        long errorTime = ParseNumber(GetField(2));
        long retryTime = ParseNumber(GetField(3));

        RewardType = type;
        AdsCode = adsCode;
        ErrorTime = errorTime;
        RetryTime = retryTime;
    }
}

namespace Velmira;

/// <summary>The reward of a watched video ad that is still to be granted.</summary>
public class AdvertiseRewardData
{
    public enum RewardTypes
    {
        None,
        Stamina,
        SkillItem,
    }

    public const string DIV_C = "<[@]>";

    public RewardTypes RewardType;
    public string AdsCode = "";
    public long ErrorTime, RetryTime;

    public string GetDataString() =>
        $"{(int)RewardType}{DIV_C}{AdsCode}{DIV_C}{ErrorTime}{DIV_C}{RetryTime}{DIV_C}";

    /// <exception cref="FormatException">A field that is not empty is no number.</exception>
    public void SetDataString(string str)
    {
        string[] fields = str.Split(DIV_C);
        if (fields.Length < 2) return;
        string GetField(int i) => i < fields.Length ? fields[i] : "";
        long ParseNumber(int i) => GetField(i) == "" ? 0 : long.Parse(GetField(i));

        (RewardType, AdsCode, ErrorTime, RetryTime) = ((RewardTypes)ParseNumber(0), GetField(1), ParseNumber(2), ParseNumber(3));
    }
}

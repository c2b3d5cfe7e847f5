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
        string Field(int i) => i < fields.Length ? fields[i] : "";
        long Number(int i) => Field(i) == "" ? 0 : long.Parse(Field(i));

        (RewardType, AdsCode, ErrorTime, RetryTime) = ((RewardTypes)Number(0), Field(1), Number(2), Number(3));
    }
}

using System.Security.Cryptography;

namespace Velmira;

/// <summary>
/// The one copy of the player in memory. This file keeps the device's part in the enciphered save; how answers of the
/// server change the rest is in UserPrefs.Answers.cs, the requests that refresh it in UserPrefs.Refresh.cs.
/// </summary>
public partial class UserPrefs : Component
{
    /// <summary>Between the player's text and the ad reward's in the save.</summary>
    const char DIV_C = ';';

    const string KEY_DATE = "KEY_DATE", KEY_SAVE = "KEY_SAVE", KEY_ENC = "KEY_ENC", KEY_ENC_IV = "KEY_ENC_IV";

    static UserPrefs s_inst;

    public UserData User = new();

    /// <summary>The reward of a watched video that the server has not granted yet.</summary>
    public AdvertiseRewardData UnacquiredReward = new();

    DateTime m_date;
    byte[]? m_enc_key, m_enc_iv;

    public static UserPrefs Instance => s_inst == null ? s_inst = kx_uo.GetInstance<UserPrefs>("UserPrefs") : s_inst;

    public static UserPrefs GetInstance() => Instance;

    protected override void OnCreate() => Self.Keep();

    public bool IsSaveData() => Prefs.Has(KEY_SAVE);

    /// <summary>When the player was last saved or loaded; the zero date before.</summary>
    public DateTime GetDate() => m_date;

    public void Save()
    {
        SaveDate();
        bool newKey = !IsSaveData() || m_enc_key == null || m_enc_iv == null;
        string save = AesCrypt.EncryptRJ256(
            GetSaveData(), out m_enc_key, out m_enc_iv, newKey ? null : m_enc_key, newKey ? null : m_enc_iv);
        if (newKey)
        {
            Prefs.Set(KEY_ENC, Convert.ToBase64String(m_enc_key));
            Prefs.Set(KEY_ENC_IV, Convert.ToBase64String(m_enc_iv));
        }
        Prefs.Set(KEY_SAVE, save);
        Prefs.Save();
    }

    /// <summary>
    /// Takes over what the save holds and leaves the rest, so screens may call it at any time. A save that does not
    /// read counts as none.
    /// </summary>
    /// <returns>Whether there is a save; it may name no player.</returns>
    public bool Load()
    {
        LoadDate();
        if (IsSaveData() && LoadSave()) return true;
        User.Profile.name = "ななし";
        User.Resource.rank = 1;
        User.Resource.stamina = 100;
        Log.Line("No save data");
        return false;
    }

    public void SaveDate()
    {
        m_date = DateTime.Now;
        Prefs.Set(KEY_DATE, AesCrypt.EncryptRJ256(UserData.Format(m_date.ToBinary())));
        Log.Line($"Save : {m_date}");
    }

    public bool LoadDate()
    {
        if (!Prefs.Has(KEY_DATE)) return false;
        try
        {
            m_date = UserData.ParseDate(AesCrypt.DecryptRJ256(Prefs.GetString(KEY_DATE)).TrimEnd('\0'));
        }
        catch (Exception e) when (IsReadError(e))
        {
            Log.Line("LoadDate() KEY_DATE: err");
            return false;
        }
        Log.Line($"Load : {m_date}");
        return true;
    }

    public string GetSaveData() => User.GetDataString() + DIV_C + UnacquiredReward.GetDataString() + DIV_C;

    public void SetLoadData(string str)
    {
        string[] parts = str.Split(DIV_C);
        if (parts.Length < 2 || !parts[0].Contains(UserData.DIV_C)) throw new FormatException("No player in it");
        UnacquiredReward.SetDataString(parts[1]);
        User.SetDataString(parts[0]);
    }

    /// <summary>Forgets the save and the player. The next save gets a new key.</summary>
    public void DeleteAll()
    {
        foreach (string key in (string[])[KEY_DATE, KEY_SAVE, KEY_ENC, KEY_ENC_IV]) Prefs.Delete(key);
        User = new();
        UnacquiredReward = new();
        m_date = default;
        m_enc_key = m_enc_iv = null;
        Logined.Instance.IsLogined = false;
    }

    bool LoadSave()
    {
        try
        {
            byte[] key = Convert.FromBase64String(Prefs.GetString(KEY_ENC));
            byte[] iv = Convert.FromBase64String(Prefs.GetString(KEY_ENC_IV));
            SetLoadData(AesCrypt.DecryptRJ256(Prefs.GetString(KEY_SAVE), key, iv));
            (m_enc_key, m_enc_iv) = (key, iv);
            return true;
        }
        catch (Exception e) when (IsReadError(e))
        {
            // The message could quote what the save holds.
            Log.Line($"The save is damaged: {e.GetType().Name}");
            return false;
        }
    }

    static bool IsReadError(Exception e) => e is FormatException or ArgumentException or OverflowException or CryptographicException;
}

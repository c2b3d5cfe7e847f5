using System.Security.Cryptography;

namespace Velmira;

/// <summary>
/// The player's data in memory. This file loads and saves the encrypted part that is stored on this device.
/// UserPrefs.Responses.cs applies responses from the server, and UserPrefs.Refresh.cs requests new data.
/// </summary>
public partial class UserPrefs : Component
{
    /// <summary>Separator between the player's data and the ad reward in the save.</summary>
    const char DIV_C = ';';

    const string KEY_DATE = "KEY_DATE", KEY_SAVE = "KEY_SAVE", KEY_ENC = "KEY_ENC", KEY_ENC_IV = "KEY_ENC_IV";

    static UserPrefs s_inst;

    public UserData User = new();

    public AdvertiseRewardData UnacquiredReward = new();

    DateTime m_date;
    byte[]? m_enc_key, m_enc_iv;

    public static UserPrefs Instance => s_inst == null ? s_inst = kx_uo.GetInstance<UserPrefs>("UserPrefs") : s_inst;

    public static UserPrefs GetInstance() => Instance;

    protected override void OnCreate() => Self.Keep();

    public bool IsSaveData() => Prefs.Has(KEY_SAVE);

    /// <summary>
    /// Returns the time of the last save, or the default value if nothing has been saved or loaded yet.
    /// </summary>
    public DateTime GetDate() => m_date;

    public void Save()
    {
        SaveDate();
        bool needsNewKey = !IsSaveData() || m_enc_key == null || m_enc_iv == null;
        if (needsNewKey) CreateKey();

        Prefs.Set(KEY_SAVE, AesCrypt.EncryptRJ256(GetSaveData(), out _, out _, m_enc_key, m_enc_iv));
        Prefs.Save();
    }

    /// <summary>Creates a new key for the save and stores it next to the save.</summary>
    void CreateKey()
    {
        m_enc_key = AesCrypt.CreateRandomBlock();
        m_enc_iv = AesCrypt.CreateRandomBlock();
        Prefs.Set(KEY_ENC, Convert.ToBase64String(m_enc_key));
        Prefs.Set(KEY_ENC_IV, Convert.ToBase64String(m_enc_iv));
    }

    /// <summary>
    /// Loads the save. Values that are missing from it don't change. Treats a corrupted save as missing.
    /// </summary>
    /// <returns>Whether there is a valid save, even if it doesn't contain an account.</returns>
    public bool Load()
    {
        LoadDate();
        bool isLoaded = IsSaveData() && LoadSave();
        if (isLoaded) return true;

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
        if (parts.Length < 2 || !parts[0].Contains(UserData.DIV_C)) throw new FormatException("The save contains no player data.");
        UnacquiredReward.SetDataString(parts[1]);
        User.SetDataString(parts[0]);
    }

    /// <summary>Deletes the save and resets the player. The next save gets a new key.</summary>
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

            m_enc_key = key;
            m_enc_iv = iv;
            return true;
        }
        catch (Exception e) when (IsReadError(e))
        {
            // Don't log the message, because it could contain parts of the save.
            Log.Line($"The save is corrupted: {e.GetType().Name}");
            return false;
        }
    }

    static bool IsReadError(Exception e) => e is FormatException or ArgumentException or OverflowException or CryptographicException;
}

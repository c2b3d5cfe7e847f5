namespace Velmira.Tests.Protocol;

/// <summary>Tests the encrypted save, which contains the account and the settings.</summary>
public sealed class SaveTests : IDisposable
{
    const int DefaultVolume = 3, SavedVolume = 5, SavedRetryTime = 99;

    const string SavedAdCode = "code";

    readonly TestDevice device = new();

    public void Dispose() => device.Dispose();

    static UserPrefs Player => UserPrefs.Instance;

    [Fact]
    public void Player_is_restored_after_a_restart()
    {
        const long Account = 5_000_000_000;
        Assert.False(Player.IsSaveData());
        SavePlayer("uuid-1", Account);

        RestartAndLoad();

        Assert.Equal("uuid-1", Player.User.UUId);
        Assert.Equal(Account, Player.User.AccountId);
        Assert.Equal(SavedVolume, Player.User.SEVolume);
        Assert.Equal(SavedAdCode, Player.UnacquiredReward.AdsCode);
        Assert.Equal(SavedRetryTime, Player.UnacquiredReward.RetryTime);
        Assert.Equal(DateTime.Now, Player.GetDate(), TimeSpan.FromMinutes(1));
    }

    [Fact]
    public void Deleting_the_save_resets_the_player()
    {
        SavePlayer("uuid-1", 1);
        Assert.True(Player.IsSaveData());

        Player.DeleteAll();

        Assert.False(Player.IsSaveData());
        Assert.Equal(default, Player.GetDate());
        Assert.Equal(DefaultVolume, Player.User.SEVolume);
    }

    [Fact]
    public void Key_stays_the_same_until_the_save_is_deleted()
    {
        SavePlayer("uuid-1", 1);
        string key = Prefs.GetString("KEY_ENC");

        RestartAndLoad();
        Player.Save();
        Assert.Equal(key, Prefs.GetString("KEY_ENC"));

        Player.DeleteAll();
        Player.Save();
        Assert.NotEqual(key, Prefs.GetString("KEY_ENC"));
    }

    [Theory]
    [InlineData("KEY_ENC")]
    [InlineData("KEY_ENC_IV")]
    public void Key_and_initialization_vector_have_32_bytes(string preference)
    {
        SavePlayer("uuid-1", 1);

        Assert.Equal(32, Convert.FromBase64String(Prefs.GetString(preference)).Length);
    }

    [Fact]
    public void Save_format_stays_the_same()
    {
        var loginDate = new DateTime(2026, 4, 1, 12, 0, 0, DateTimeKind.Unspecified);
        Player.User.LastLoginDate = loginDate;
        // Apart from the login date, everything has its default value. The volumes come last.
        string player = $"<[@]><[@]><[@]><[@]><[@]>0<[@]>0<[@]>0<[@]>{loginDate.Ticks}<[@]>3<[@]>3<[@]>3<[@]>";
        string adReward = "0<[@]><[@]>0<[@]>0<[@]>";

        Assert.Equal($"{player};{adReward};", Player.GetSaveData());
    }

    [Fact]
    public async Task Killing_the_game_while_saving_keeps_the_player_intact()
    {
        SavePlayer("uuid-0", 0);

        IEnumerable<byte[]> copies = await CopyPreferencesWhileSaving(copyCount: 50);

        foreach (byte[] copy in copies)
        {
            device.Restart();
            File.WriteAllBytes(device.PreferenceFile, copy);
            Player.Load();
            // Both values must come from the same save.
            Assert.Equal($"uuid-{Player.User.AccountId}", Player.User.UUId);
        }
    }

    /// <summary>
    /// Saves other players and copies the file at the same time. Each copy is what would be on disk if the game were
    /// killed at that moment.
    /// </summary>
    async Task<IEnumerable<byte[]>> CopyPreferencesWhileSaving(int copyCount)
    {
        var copies = new Dictionary<string, byte[]>();
        bool isDone = false;
        Task saving = Task.Run(() =>
        {
            for (int i = 1; !Volatile.Read(ref isDone); i++) SavePlayer($"uuid-{i}", i);
        });

        try
        {
            while (copies.Count < copyCount && !saving.IsFaulted)
            {
                if (TryReadPreferences() is { } file)
                    copies[WebMasterData.GetMD5Hash(file)] = file;
            }
        }
        finally
        {
            Volatile.Write(ref isDone, true);
        }

        await saving;
        return copies.Values;
    }

    /// <summary>Returns null if the file is being replaced. On Windows, it can't be read at that moment.</summary>
    byte[]? TryReadPreferences()
    {
        try
        {
            return File.ReadAllBytes(device.PreferenceFile);
        }
        catch (Exception e) when (OperatingSystem.IsWindows() && e is IOException or UnauthorizedAccessException)
        {
            Thread.Sleep(1);
            return null;
        }
    }

    [Theory]
    [InlineData("KEY_SAVE")]
    [InlineData("KEY_ENC")]
    [InlineData("KEY_ENC_IV")]
    public void Corrupted_save_is_ignored_and_can_be_replaced(string preference)
    {
        string wrong32Bytes = Convert.ToBase64String(new byte[32]);
        string?[] corruptedValues = [null, "", "%", "AAAA", wrong32Bytes];

        foreach (string? value in corruptedValues)
        {
            SavePlayer("uuid-1", 1);
            if (value == null) Prefs.Delete(preference);
            else Prefs.Set(preference, value);
            Prefs.Save();

            RestartAndLoad();
            AssertPlayerIsNew();

            SavePlayer("uuid-2", 2);
            RestartAndLoad();
            Assert.Equal("uuid-2", Player.User.UUId);
        }
    }

    static void AssertPlayerIsNew()
    {
        Assert.Equal("", Player.User.UUId);
        Assert.Equal(0, Player.User.AccountId);
        Assert.Equal("ななし", Player.User.Profile.name);
        Assert.Equal(1, Player.User.Resource.rank);
        Assert.Equal(100, Player.User.Resource.stamina);
    }

    [Fact]
    public void Corrupted_date_does_not_affect_the_player()
    {
        SavePlayer("uuid-1", 1);
        Prefs.Set("KEY_DATE", "%");
        Prefs.Save();

        RestartAndLoad();

        Assert.Equal("uuid-1", Player.User.UUId);
        Assert.Equal(default, Player.GetDate());
    }

    /// <summary>Blocks have 32 bytes. The last text has 34, because 桜 takes 3 of them.</summary>
    [Theory]
    [InlineData("", 0, 0)]
    [InlineData("0123456789abcdef0123456789abcdef", 1, 0)]
    [InlineData("0123456789abcdef0123456789abcde桜", 2, 30)]
    public void Encryption_pads_the_last_block_with_zeros(string text, int expectedBlocks, int expectedPadding)
    {
        string cipher = AesCrypt.EncryptRJ256(text);

        Assert.Equal(32 * expectedBlocks, Convert.FromBase64String(cipher).Length);
        Assert.Equal(text + new string('\0', expectedPadding), AesCrypt.DecryptRJ256(cipher));
    }

    [Theory]
    [InlineData(true, false)]
    [InlineData(false, true)]
    public void Encryption_creates_a_new_key_and_vector_if_either_is_missing(bool hasKey, bool hasVector)
    {
        byte[] oldBlock = new byte[32];
        byte[]? key = hasKey ? oldBlock : null, vector = hasVector ? oldBlock : null;

        string cipher = AesCrypt.EncryptRJ256("text", out byte[] newKey, out byte[] newVector, key, vector);

        Assert.NotEqual(oldBlock, newKey);
        Assert.NotEqual(oldBlock, newVector);
        Assert.Equal("text", AesCrypt.DecryptRJ256(cipher, newKey, newVector).TrimEnd('\0'));
    }

    static void SavePlayer(string uuid, long account)
    {
        Player.User.UUId = uuid;
        Player.User.AccountId = account;
        Player.User.SEVolume = SavedVolume;
        Player.UnacquiredReward.AdsCode = SavedAdCode;
        Player.UnacquiredReward.RetryTime = SavedRetryTime;
        Player.Save();
    }

    void RestartAndLoad()
    {
        device.Restart();
        Player.Load();
    }
}

namespace Velmira.Tests.Protocol;

public sealed class SaveTests : IDisposable
{
    readonly TestDevice device = new();

    public void Dispose() => device.Dispose();

    static UserPrefs Player => UserPrefs.Instance;

    [Fact]
    public void Player_is_restored_after_a_restart()
    {
        Assert.False(Player.IsSaveData());
        SavePlayer("uuid-1", account: 5_000_000_000);
        string key = Prefs.GetString("KEY_ENC");
        Assert.Equal(44, key.Length);
        Assert.Equal(44, Prefs.GetString("KEY_ENC_IV").Length);

        device.Restart();
        Player.Load();
        Assert.Equal(("uuid-1", 5_000_000_000, 5), (Player.User.UUId, Player.User.AccountId, Player.User.SEVolume));
        Assert.Equal(("code", 99), (Player.UnacquiredReward.AdsCode, Player.UnacquiredReward.RetryTime));
        Assert.Equal(DateTime.Now, Player.GetDate(), TimeSpan.FromMinutes(1));
        Player.Save();
        Assert.Equal(key, Prefs.GetString("KEY_ENC"));

        Player.DeleteAll();
        Assert.False(Player.IsSaveData());
        Assert.Equal(default, Player.GetDate());
        Assert.Equal(3, Player.User.SEVolume);
        Player.Save();
        Assert.NotEqual(key, Prefs.GetString("KEY_ENC"));
    }

    [Fact]
    public void Save_format_stays_the_same()
    {
        Player.User.LastLoginDate = new DateTime(2026, 4, 1, 12, 0, 0, DateTimeKind.Unspecified);
        Assert.Equal(
            "<[@]><[@]><[@]><[@]><[@]>0<[@]>0<[@]>0<[@]>639106416000000000<[@]>3<[@]>3<[@]>3<[@]>;0<[@]><[@]>0<[@]>0<[@]>;",
            Player.GetSaveData());
    }

    /// <summary>
    /// Copies the file repeatedly while the game is saving. Each copy is what would be on disk if the game were killed
    /// at that moment.
    /// </summary>
    [Fact]
    public async Task Killing_the_game_while_saving_keeps_the_player_intact()
    {
        SavePlayer("uuid-0", 0);
        var copies = new Dictionary<string, byte[]>();
        bool isDone = false;
        var saving = Task.Run(() =>
        {
            for (int i = 1; !Volatile.Read(ref isDone); i++) SavePlayer($"uuid-{i}", i);
        });
        try
        {
            while (copies.Count < 50 && !saving.IsFaulted)
            {
                try
                {
                    byte[] file = File.ReadAllBytes(device.PreferenceFile);
                    copies[WebMasterData.GetMD5Hash(file)] = file;
                }
                catch (Exception e) when (OperatingSystem.IsWindows() && e is IOException or UnauthorizedAccessException)
                {
                    // On Windows, a file can't be read while it's being replaced.
                    Thread.Sleep(1);
                }
            }
        }
        finally
        {
            Volatile.Write(ref isDone, true);
        }

        await saving;

        foreach (byte[] file in copies.Values)
        {
            device.Restart();
            File.WriteAllBytes(device.PreferenceFile, file);
            Player.Load();
            Assert.Equal($"uuid-{Player.User.AccountId}", Player.User.UUId);
        }
    }

    [Theory]
    [InlineData("KEY_SAVE")]
    [InlineData("KEY_ENC")]
    [InlineData("KEY_ENC_IV")]
    public void Corrupted_save_is_ignored(string key)
    {
        foreach (string? value in (string?[])[null, "", "%", "AAAA", new string('A', 43) + "="])
        {
            SavePlayer("uuid-1", 1);
            if (value == null) Prefs.Delete(key);
            else Prefs.Set(key, value);
            Prefs.Save();
            device.Restart();
            Player.Load();
            Assert.Equal(("ななし", 1, 100), (Player.User.Profile.name, Player.User.Resource.rank, Player.User.Resource.stamina));
            Assert.Equal(("", 0), (Player.User.UUId, Player.User.AccountId));

            SavePlayer("uuid-2", 2);
            device.Restart();
            Player.Load();
            Assert.Equal("uuid-2", Player.User.UUId);
        }
    }

    [Fact]
    public void Corrupted_date_does_not_affect_the_player()
    {
        SavePlayer("uuid-1", 1);
        Prefs.Set("KEY_DATE", "%");
        Prefs.Save();
        device.Restart();
        Player.Load();
        Assert.Equal(("uuid-1", default), (Player.User.UUId, Player.GetDate()));
    }

    [Theory]
    [InlineData("", 0, 0)]
    [InlineData("0123456789abcdef0123456789abcdef", 44, 0)]
    [InlineData("0123456789abcdef0123456789abcde桜", 88, 30)]
    public void Encryption_pads_the_last_block_with_zeros(string text, int length, int padding)
    {
        string cipher = AesCrypt.EncryptRJ256(text, out byte[] key, out byte[] iv, null, new byte[32]);
        Assert.Equal(length, cipher.Length);
        Assert.Equal(text + new string('\0', padding), AesCrypt.DecryptRJ256(cipher, key, iv));
        Assert.Equal(text, AesCrypt.DecryptRJ256(AesCrypt.EncryptRJ256(text)).TrimEnd('\0'));
    }

    static void SavePlayer(string uuid, long account)
    {
        Player.User.UUId = uuid;
        Player.User.AccountId = account;
        Player.User.SEVolume = 5;
        Player.UnacquiredReward.AdsCode = "code";
        Player.UnacquiredReward.RetryTime = 99;
        Player.Save();
    }
}

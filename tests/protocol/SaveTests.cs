namespace Velmira.Tests.Protocol;

public sealed class SaveTests : IDisposable
{
    readonly ProtocolWorld world = new();

    public void Dispose() => world.Dispose();

    static UserPrefs Player => UserPrefs.Instance;

    [Fact]
    public void The_same_player_comes_back()
    {
        Assert.False(Player.IsSaveData());
        SaveAs("uuid-1", account: 5_000_000_000);
        string key = Prefs.GetString("KEY_ENC");
        Assert.Equal((44, 44), (key.Length, Prefs.GetString("KEY_ENC_IV").Length));

        world.Restart();
        Player.Load();
        Assert.Equal(("uuid-1", 5_000_000_000, 5), (Player.User.UUId, Player.User.AccountId, Player.User.SEVolume));
        Assert.Equal(("code", 99), (Player.UnacquiredReward.AdsCode, Player.UnacquiredReward.RetryTime));
        Assert.Equal(DateTime.Now, Player.GetDate(), TimeSpan.FromMinutes(1));
        Player.Save();
        Assert.Equal(key, Prefs.GetString("KEY_ENC"));

        Player.DeleteAll();
        Assert.Equal((false, default, 3), (Player.IsSaveData(), Player.GetDate(), Player.User.SEVolume));
        Player.Save();
        Assert.NotEqual(key, Prefs.GetString("KEY_ENC"));
    }

    [Fact]
    public void The_text_of_the_save_is_that_of_earlier_installs()
    {
        Player.User.LastLoginDate = new DateTime(2026, 4, 1, 12, 0, 0, DateTimeKind.Unspecified);
        Assert.Equal(
            "<[@]><[@]><[@]><[@]><[@]>0<[@]>0<[@]>0<[@]>639106416000000000<[@]>3<[@]>3<[@]>3<[@]>;0<[@]><[@]>0<[@]>0<[@]>;",
            Player.GetSaveData());
    }

    /// <summary>Whatever a kill leaves on the disk is what the file holds at that moment.</summary>
    [Fact]
    public async Task A_kill_at_any_moment_of_a_save_leaves_a_whole_player()
    {
        SaveAs("uuid-0", 0);
        var found = new Dictionary<string, byte[]>();
        bool enough = false;
        var saving = Task.Run(() =>
        {
            for (int i = 1; !Volatile.Read(ref enough); i++) SaveAs($"uuid-{i}", i);
        });
        try
        {
            while (found.Count < 50 && !saving.IsFaulted)
            {
                try
                {
                    byte[] file = File.ReadAllBytes(world.PreferenceFile);
                    found[WebMasterData.GetMD5Hash(file)] = file;
                }
                catch (Exception e) when (OperatingSystem.IsWindows() && e is IOException or UnauthorizedAccessException)
                {
                    // There nobody may read a file while it is replaced.
                    Thread.Sleep(1);
                }
            }
        }
        finally
        {
            Volatile.Write(ref enough, true);
        }
        await saving;

        foreach (byte[] file in found.Values)
        {
            world.Restart();
            File.WriteAllBytes(world.PreferenceFile, file);
            Player.Load();
            Assert.Equal($"uuid-{Player.User.AccountId}", Player.User.UUId);
        }
    }

    [Theory]
    [InlineData("KEY_SAVE")]
    [InlineData("KEY_ENC")]
    [InlineData("KEY_ENC_IV")]
    public void A_damaged_save_is_no_save(string key)
    {
        foreach (string? damage in (string?[])[null, "", "%", "AAAA", new string('A', 43) + "="])
        {
            SaveAs("uuid-1", 1);
            if (damage == null) Prefs.Delete(key);
            else Prefs.Set(key, damage);
            Prefs.Save();
            world.Restart();
            Player.Load();
            Assert.Equal(("ななし", 1, 100), (Player.User.Profile.name, Player.User.Resource.rank, Player.User.Resource.stamina));
            Assert.Equal(("", 0), (Player.User.UUId, Player.User.AccountId));

            SaveAs("uuid-2", 2);
            world.Restart();
            Player.Load();
            Assert.Equal("uuid-2", Player.User.UUId);
        }
    }

    [Fact]
    public void A_damaged_date_costs_nothing_else()
    {
        SaveAs("uuid-1", 1);
        Prefs.Set("KEY_DATE", "%");
        Prefs.Save();
        world.Restart();
        Player.Load();
        Assert.Equal(("uuid-1", default), (Player.User.UUId, Player.GetDate()));
    }

    [Theory]
    [InlineData("", 0, 0)]
    [InlineData("0123456789abcdef0123456789abcdef", 44, 0)]
    [InlineData("0123456789abcdef0123456789abcde桜", 88, 30)]
    public void The_cipher_fills_the_last_block_with_zeros(string text, int length, int zeros)
    {
        string cipher = AesCrypt.EncryptRJ256(text, out byte[] key, out byte[] iv, null, new byte[32]);
        Assert.Equal(length, cipher.Length);
        Assert.Equal(text + new string('\0', zeros), AesCrypt.DecryptRJ256(cipher, key, iv));
        Assert.Equal(text, AesCrypt.DecryptRJ256(AesCrypt.EncryptRJ256(text)).TrimEnd('\0'));
    }

    static void SaveAs(string uuid, long account)
    {
        (Player.User.UUId, Player.User.AccountId, Player.User.SEVolume) = (uuid, account, 5);
        (Player.UnacquiredReward.AdsCode, Player.UnacquiredReward.RetryTime) = ("code", 99);
        Player.Save();
    }
}

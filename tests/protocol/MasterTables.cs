using net;

namespace Velmira.Tests;

/// <summary>Provides master data without a server, by writing the cache file.</summary>
static class MasterTables
{
    /// <summary>Writes the tables to the cache file and makes the game load them from there.</summary>
    public static void Load(ResponseMasterGetList tables)
    {
        // The game ignores a cache file without the card table.
        tables.masterCard ??= [];
        byte[] file = new kxpackage_CryptoHelper().Encrypt(RecordJson.Write(tables));
        Files.Write("data/master.bin", file);
        Prefs.Set(WebMasterData.prefskey_masterJsonHash, WebMasterData.GetMD5Hash(file));

        bool isLoaded = false;
        WebMasterData.Instance.RequestGetList(() => isLoaded = true);
        Assert.True(isLoaded, "The game should load the cache file immediately, without a request.");
    }

    /// <param name="tables">JSON without the outer braces, such as <c>"masterTitle":[...]</c>.</param>
    public static void LoadJson(string tables) => Load(RecordJson.Read<ResponseMasterGetList>($"{{{tables}}}"));

    public static void LoadMessages(params (int Number, string Text)[] texts) =>
        Load(new ResponseMasterGetList { masterMessage = [.. texts.Select(text => new MasterMessage($"msg_lb_{text.Number:0000}", text.Text, 1))] });
}

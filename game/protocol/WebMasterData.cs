using System.Security.Cryptography;
using System.Text.Json;
using net;

namespace Velmira;

/// <summary>
/// The tables that the server publishes for all players. They come from the enciphered file of an earlier run as long
/// as its version holds, else from the server.
/// </summary>
public class WebMasterData : Component
{
    public static readonly string prefskey_masterJsonHash = "web.masterJsonHash";

    const string CacheFile = "data/master.bin";
    const int InUse = 1;

    static WebMasterData s_inst;

    ResponseMasterGetList? m_master;
    bool m_recv;
    Action? m_recv_callback;

    /// <summary>What <see cref="Preload"/> began.</summary>
    Task<ResponseMasterGetList?>? preload;

    Dictionary<string, MasterMessage> messages = [];
    Dictionary<string, MasterItem> items = [];
    Dictionary<string, MasterCard> cards = [];
    Dictionary<string, MasterBanner> banners = [];

    public static WebMasterData Instance =>
        s_inst == null ? s_inst = kx_uo.GetInstance<WebMasterData>("WebMasterData") : s_inst;

    /// <summary>Null before the first load.</summary>
    public ResponseMasterGetList Master => m_master!;

    public bool IsRecv => m_recv;

    /// <summary>The server was asked for them, and they have not come.</summary>
    public bool IsRequestWait { get; private set; }

    protected override void OnCreate()
    {
        Self.Keep();
        RecordJson.Prepare<ResponseMasterGetList>();
    }

    /// <summary>The tables stay readable until the next load replaces them.</summary>
    public void ClearRecv() => m_recv = false;

    /// <summary>
    /// Begins to read the tables of an earlier run on another thread. They take most of a second, in which the player may
    /// as well see something.
    /// </summary>
    public void Preload() => preload = ReadFile() is { } file ? Task.Run(() => DecryptTables(file)) : null;

    /// <summary>Calls back once the tables are there; not at all when they cannot be fetched.</summary>
    public void RequestGetList(Action? func)
    {
        if (m_recv)
        {
            func?.Invoke();
        }
        else if (!vosk.Web.IsUpdateMaster() && LoadFile() is { } master)
        {
            ApplyTables(master);
            func?.Invoke();
        }
        else
        {
            IsRequestWait = true;
            m_recv_callback = func;
            vosk.Web.CaptureReceivedJson();
            WebAPI.MasterGetList(ResponseGetList);
        }
    }

    /// <summary>The text "msg_lb_" with the number in at least four digits.</summary>
    public string GetMessage(int num)
    {
        Span<char> id = stackalloc char[32];
        return id.TryWrite($"msg_lb_{num:0000}", out int length)
            && messages.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(id[..length], out var row) ? row.message ?? "" : "";
    }

    public string GetMessage(string id) => Find(messages, id)?.message ?? "";

    public string GetItemName(string id) => Find(items, id)?.name ?? "";

    public string GetItemPath(string id) => Find(items, id)?.image_path ?? "";

    public string GetCardName(string id) => Find(cards, id)?.name ?? "";

    /// <summary>The name of whatever a player can get: a card (item type 3) or an item.</summary>
    public string GetRewardName(int item_type, string item_id) => item_type == ItemKind.Card ? GetCardName(item_id) : GetItemName(item_id);

    public string GetBannerImagePath(string id) => Find(banners, id)?.image_path ?? "";

    public static bool CheckDataType(int data_type) => data_type == InUse;

    public static string GetMD5Hash(byte[] src) => Convert.ToHexStringLower(MD5.HashData(src));

    void ResponseGetList(ResponseMasterGetList response, int error)
    {
        if (error != 0) return;
        if (HasTables(response)) SaveFile();
        ApplyTables(response);
        // The answer to a second request may still come; it calls nobody.
        var callback = m_recv_callback;
        m_recv_callback = null;
        callback?.Invoke();
    }

    internal void ApplyTables(ResponseMasterGetList master)
    {
        m_master = master;
        m_recv = true;
        IsRequestWait = false;
        messages = BuildIndex(master.masterMessage, row => row.id);
        items = BuildIndex(master.masterItem, row => row.id);
        cards = BuildIndex(master.masterCard, row => row.id);
        banners = BuildIndex(master.masterBanner, row => row.id);
        if (PazzleSkill.Instance != null) PazzleSkill.Instance.RecvMaster();
    }

    /// <summary>The tables of the cache file; null unless the file is whole and holds tables.</summary>
    ResponseMasterGetList? LoadFile()
    {
        var tables = ReadFile() is { } file ? (preload ?? Task.FromResult(DecryptTables(file))).GetAwaiter().GetResult() : null;
        preload = null;
        return tables;
    }

    static byte[]? ReadFile()
    {
        try
        {
            byte[]? file = Files.Read(CacheFile);
            return file != null && file.Length > 0 && GetMD5Hash(file) == Prefs.GetString(prefskey_masterJsonHash) ? file : null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Line($"{CacheFile} is not read: {e.Message}");
            return null;
        }
    }

    static ResponseMasterGetList? DecryptTables(byte[] file)
    {
        try
        {
            var master = RecordJson.Read<ResponseMasterGetList>(new kxpackage_CryptoHelper().Decrypt(file));
            return HasTables(master) ? master : null;
        }
        catch (JsonException e)
        {
            Log.Line($"{CacheFile} does not read: {e.Message}");
            return null;
        }
    }

    /// <summary>Keeps the answer as it came. Without the file the next start fetches the tables again.</summary>
    static void SaveFile()
    {
        byte[] file = new kxpackage_CryptoHelper().Encrypt(vosk.Web.GetReceivedBytes());
        vosk.Web.ResetReceivedJson();
        try
        {
            Files.Write(CacheFile, file);
            Prefs.Set(prefskey_masterJsonHash, GetMD5Hash(file));
            Prefs.Save();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Line($"{CacheFile} is not written: {e.Message}");
        }
    }

    /// <summary>Any answer reads as one with no tables at all.</summary>
    static bool HasTables(ResponseMasterGetList response) => response.masterCard != null;

    /// <summary>Of two rows with the same id the first one counts.</summary>
    static Dictionary<string, T> BuildIndex<T>(List<T>? table, Func<T, string> id)
    {
        var index = new Dictionary<string, T>(table?.Count ?? 0);
        foreach (var row in table ?? [])
            if (id(row) != null) index.TryAdd(id(row), row);
        return index;
    }

    static T? Find<T>(Dictionary<string, T> index, string id) where T : class =>
        id == null ? null : index.GetValueOrDefault(id);
}

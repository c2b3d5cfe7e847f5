using System.Security.Cryptography;
using System.Text.Json;
using net;

namespace Velmira;

/// <summary>
/// The master data: tables that are the same for all players. They are downloaded if their version has changed.
/// Otherwise, they are loaded from an encrypted cache file.
/// </summary>
public class WebMasterData : Component
{
    public static readonly string prefskey_masterJsonHash = "web.masterJsonHash";

    const string CacheFile = "data/master.bin";

    static WebMasterData s_inst;

    ResponseMasterGetList? m_master;
    bool m_recv;
    Action? m_recv_callback;

    Task<ResponseMasterGetList?>? preloadTask;

    Dictionary<string, MasterMessage> messages = [];
    Dictionary<string, MasterItem> items = [];
    Dictionary<string, MasterCard> cards = [];
    Dictionary<string, MasterBanner> banners = [];

    public static WebMasterData Instance =>
        s_inst == null ? s_inst = kx_uo.GetInstance<WebMasterData>("WebMasterData") : s_inst;

    /// <summary>Null until the tables are loaded for the first time.</summary>
    public ResponseMasterGetList Master => m_master!;

    public bool IsRecv => m_recv;

    /// <summary>Whether the tables are being downloaded.</summary>
    public bool IsRequestWait { get; private set; }

    protected override void OnCreate()
    {
        Self.Keep();
        RecordJson.Prepare<ResponseMasterGetList>();
    }

    /// <summary>
    /// Makes the next <see cref="RequestGetList"/> load the tables again. The current ones stay available until then.
    /// </summary>
    public void ClearRecv() => m_recv = false;

    /// <summary>Starts decrypting the cache file on another thread, because this takes almost a second.</summary>
    public void Preload()
    {
        byte[]? file = ReadFile();
        preloadTask = file == null ? null : Task.Run(() => DecryptTables(file));
    }

    /// <summary>Loads the tables, then calls the callback. Doesn't call it if the download fails.</summary>
    public void RequestGetList(Action? func)
    {
        if (m_recv)
        {
            func?.Invoke();
            return;
        }

        bool canUseCache = !vosk.Web.IsUpdateMaster();
        if (canUseCache && LoadFile() is { } master)
        {
            ApplyTables(master);
            func?.Invoke();
            return;
        }

        IsRequestWait = true;
        m_recv_callback = func;
        vosk.Web.CaptureReceivedJson();
        WebAPI.MasterGetList(ResponseGetList);
    }

    /// <summary>
    /// Returns a message by number. The ID contains the number with at least four digits, as in "msg_lb_0023".
    /// </summary>
    public string GetMessage(int num)
    {
        // Format the ID on the stack to avoid an allocation.
        Span<char> id = stackalloc char[32];
        id.TryWrite($"msg_lb_{num:0000}", out int length);
        messages.GetAlternateLookup<ReadOnlySpan<char>>().TryGetValue(id[..length], out var row);
        return row?.message ?? "";
    }

    public string GetMessage(string id) => Find(messages, id)?.message ?? "";

    public string GetItemName(string id) => Find(items, id)?.name ?? "";

    public string GetItemPath(string id) => Find(items, id)?.image_path ?? "";

    public string GetCardName(string id) => Find(cards, id)?.name ?? "";

    public string GetRewardName(int item_type, string item_id) => item_type == ItemKind.Card ? GetCardName(item_id) : GetItemName(item_id);

    public string GetBannerImagePath(string id) => Find(banners, id)?.image_path ?? "";

    public static bool CheckDataType(int data_type) => data_type == DataType.InUse;

    public static string GetMD5Hash(byte[] src) => Convert.ToHexStringLower(MD5.HashData(src));

    void ResponseGetList(ResponseMasterGetList response, int error)
    {
        if (error != 0) return;

        if (HasTables(response))
        {
            SaveFile(vosk.Web.GetReceivedBytes());
            vosk.Web.ResetReceivedJson();
        }

        ApplyTables(response);

        // Clear the callback, because a second request may still be in flight and must not call it again.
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

    /// <summary>
    /// Returns the tables from the cache file, or null if the file is missing, outdated or corrupted.
    /// </summary>
    ResponseMasterGetList? LoadFile()
    {
        var preload = preloadTask;
        preloadTask = null;

        // Check the file again, because the server may have announced a new version since the preload started.
        if (ReadFile() is not { } file) return null;
        return preload != null ? preload.GetAwaiter().GetResult() : DecryptTables(file);
    }

    static byte[]? ReadFile()
    {
        try
        {
            byte[]? file = Files.Read(CacheFile);
            if (file == null || file.Length == 0) return null;

            bool isIntact = GetMD5Hash(file) == Prefs.GetString(prefskey_masterJsonHash);
            return isIntact ? file : null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Line($"Can't read {CacheFile}: {e.Message}");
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
            Log.Line($"{CacheFile} is corrupted: {e.Message}");
            return null;
        }
    }

    /// <summary>
    /// Writes the response to the cache file. If that fails, the next start downloads the tables again.
    /// </summary>
    static void SaveFile(byte[] response)
    {
        byte[] file = new kxpackage_CryptoHelper().Encrypt(response);

        try
        {
            Files.Write(CacheFile, file);
            Prefs.Set(prefskey_masterJsonHash, GetMD5Hash(file));
            Prefs.Save();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Line($"Can't write {CacheFile}: {e.Message}");
        }
    }

    /// <summary>
    /// Returns whether the response contains tables. Responses to other requests can be parsed as this type, too, but
    /// contain no tables.
    /// </summary>
    static bool HasTables(ResponseMasterGetList response) => response.masterCard != null;

    /// <summary>Maps IDs to rows. If several rows have the same ID, uses the first one.</summary>
    static Dictionary<string, T> BuildIndex<T>(List<T>? table, Func<T, string> getId)
    {
        var index = new Dictionary<string, T>(table?.Count ?? 0);
        foreach (var row in table ?? [])
            if (getId(row) != null) index.TryAdd(getId(row), row);
        return index;
    }

    static T? Find<T>(Dictionary<string, T> index, string id) where T : class =>
        id == null ? null : index.GetValueOrDefault(id);
}

using System.Collections.Concurrent;
using System.Reflection;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using vosk;

namespace Velmira.Server;

/// <summary>
/// Handles one request at a time: checks the hash and the session, runs the request, and saves the changes together
/// with the response. If a request is repeated, the saved response is returned and nothing changes.
/// </summary>
sealed class RequestHandler(Calendar calendar, ContentFiles content, PlayerStore store, ServerSettings settings)
{
    const int HashLength = 40;

    static readonly ConcurrentDictionary<Type, FieldInfo[]> StringAndListFields = new();

    readonly Lock requestLock = new();

    public byte[] Handle(string path, byte[] body)
    {
        try
        {
            if (!Endpoints.ByPath.TryGetValue(path, out Endpoints.Endpoint? endpoint))
                throw new RequestException(SystemErrorCode.SERVER_ERROR);

            RequestBaseAnonymous request = ReadRequest(endpoint, body);
            lock (requestLock)
                return Execute(path, endpoint, request);
        }
        catch (RequestException refusal)
        {
            return CreateErrorResponse(refusal.Status);
        }
        catch (Exception error)
        {
            settings.Log($"{path}: {error}");
            bool isDiskFull = DiskErrors.IsDiskFull(error, settings.DataFolder);
            return CreateErrorResponse(isDiskFull ? SystemErrorCode.DISK_FULL : SystemErrorCode.SERVER_ERROR);
        }
    }

    /// <summary>
    /// Returns the login data of the player who logged in most recently, or null if there are no players yet.
    /// </summary>
    public (string Uuid, long AccountId)? GetLastPlayer()
    {
        lock (requestLock)
            return store.GetLastPlayer();
    }

    static RequestBaseAnonymous ReadRequest(Endpoints.Endpoint endpoint, byte[] body)
    {
        RequestBaseAnonymous request;
        try
        {
            request = endpoint.ReadRequest(body);
        }
        catch (JsonException)
        {
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        }

        if (!HasValidHash(body, request.hashCode))
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        return request;
    }

    /// <summary>
    /// Whether the hash matches the request. To compute it, the game hashes the request with a secret word in place
    /// of the hash.
    /// </summary>
    static bool HasValidHash(byte[] body, string? hash)
    {
        if (hash is not { Length: HashLength })
            return false;

        const string Field = "\"hashCode\":\"";
        int fieldStart = body.AsSpan().IndexOf(Encoding.UTF8.GetBytes($"{Field}{hash}\""));
        if (fieldStart < 0)
            return false;

        int hashStart = fieldStart + Field.Length;
        byte[] hashedBody = [.. body.AsSpan(0, hashStart), .. Encoding.UTF8.GetBytes(Settings.HashPlaceholder), .. body.AsSpan(hashStart + HashLength)];
        return Convert.ToHexStringLower(SHA1.HashData(hashedBody)) == hash;
    }

    byte[] Execute(string path, Endpoints.Endpoint endpoint, RequestBaseAnonymous request)
    {
        store.Begin();
        try
        {
            var world = new World(calendar, content, store, settings) { ClientTablesVersion = request.masterVersion };
            byte[] response = endpoint.HandleAnonymous != null
                ? ExecuteWithoutSession(world, endpoint.HandleAnonymous, request)
                : ExecuteForPlayer(world, path, endpoint.HandleForPlayer!, (RequestBase)request);

            store.Commit();
            store.BackUpIfDue(world.Now);
            return response;
        }
        catch
        {
            store.Rollback();
            throw;
        }
    }

    static byte[] ExecuteWithoutSession(World world, Func<World, RequestBaseAnonymous, ResponseBase> handler, RequestBaseAnonymous request)
    {
        byte[] response = Serialize(handler(world, request), world.Now);
        world.Save();
        return response;
    }

    byte[] ExecuteForPlayer(World world, string path, Func<Player, RequestBaseAnonymous, ResponseBase> handler, RequestBase request)
    {
        Player player = GetPlayer(world, request.sessionId);
        // The hash code covers all fields, including the request number and the session, so it identifies the request.
        string requestKey = $"{path} {request.hashCode}";
        if (store.GetResponse(player.UserId, requestKey) is { } savedResponse)
            return UpdateTime(savedResponse, world.Now);

        byte[] response = Serialize(handler(player, request), world.Now);
        bool hasChanges = world.Save();
        if (hasChanges)
            store.SaveResponse(player.UserId, requestKey, response);

        return response;
    }

    static Player GetPlayer(World world, string? session)
    {
        Player? player = string.IsNullOrEmpty(session) ? null : world.Find(PlayerKey.Session, session);
        return player ?? throw new RequestException(SystemErrorCode.MISSMATCH_SESSION_ID);
    }

    byte[] CreateErrorResponse(int status) =>
        Serialize(new ResponseBase { statusCode = status, errMessage = "" }, settings.Clock.GetUtcNow().ToUnixTimeSeconds());

    static byte[] Serialize(ResponseBase response, long now)
    {
        response.time = now;

        // The game doesn't check strings and lists for null, so send empty ones instead.
        foreach (FieldInfo field in StringAndListFields.GetOrAdd(response.GetType(), FindStringAndListFields))
        {
            if (field.GetValue(response) != null)
                continue;

            object? emptyValue = field.FieldType == typeof(string) ? "" : Activator.CreateInstance(field.FieldType);
            field.SetValue(response, emptyValue);
        }

        return RecordJson.Write(response);
    }

    static FieldInfo[] FindStringAndListFields(Type responseType) =>
        [.. responseType.GetFields().Where(field => field.FieldType == typeof(string) || MasterData.IsTable(field))];

    /// <summary>
    /// Updates the time in a saved response, because the game synchronizes its clock with every response.
    /// </summary>
    static byte[] UpdateTime(byte[] response, long now)
    {
        JsonNode json = JsonNode.Parse(response)!;
        json["time"] = now;
        return JsonSerializer.SerializeToUtf8Bytes(json);
    }
}

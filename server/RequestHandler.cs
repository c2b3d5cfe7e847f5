using System.Collections.Concurrent;
using System.Reflection;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using vosk;

namespace Velmira.Server;

/// <summary>
/// Takes requests one after the other: checks the digest and the session, lets the rules answer, and keeps what they
/// changed together with the answer. A request that comes again gets the same answer and does nothing.
/// </summary>
sealed class RequestHandler(Calendar calendar, ContentFiles content, PlayerStore store, ServerSettings settings)
{
    const int DigestLength = 40;

    static readonly ConcurrentDictionary<Type, FieldInfo[]> optionalFields = new();

    readonly Lock requestLock = new();

    public byte[] Handle(string path, byte[] body)
    {
        try
        {
            if (!Endpoints.ByPath.TryGetValue(path, out Endpoints.Call? endpoint))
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
            return CreateErrorResponse(DiskErrors.IsDiskFull(error, settings.DataFolder) ? SystemErrorCode.DISK_FULL : SystemErrorCode.SERVER_ERROR);
        }
    }

    /// <summary>The login of the player who came last; null when nobody ever played here.</summary>
    public (string Uuid, long AccountId)? GetLastPlayer()
    {
        lock (requestLock)
            return store.LastPlayer();
    }

    static RequestBaseAnonymous ReadRequest(Endpoints.Call endpoint, byte[] body)
    {
        RequestBaseAnonymous request;
        try
        {
            request = endpoint.Read(body);
        }
        catch (JsonException)
        {
            throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
        }
        return HasValidDigest(body, request.hashCode) ? request : throw new RequestException(SystemErrorCode.REQUEST_PARAMETER);
    }

    /// <summary>The digest was made of the same text with the shared word in its place.</summary>
    static bool HasValidDigest(byte[] body, string? digest)
    {
        if (digest is not { Length: DigestLength })
            return false;
        int at = body.AsSpan().IndexOf(Encoding.UTF8.GetBytes($"\"hashCode\":\"{digest}\""));
        if (at < 0)
            return false;
        at += "\"hashCode\":\"".Length;
        byte[] text = [.. body.AsSpan(0, at), .. Encoding.UTF8.GetBytes(Settings.DigestWord), .. body.AsSpan(at + DigestLength)];
        return Convert.ToHexStringLower(SHA1.HashData(text)) == digest;
    }

    byte[] Execute(string path, Endpoints.Call endpoint, RequestBaseAnonymous request)
    {
        store.Begin();
        try
        {
            var world = new World(calendar, content, store, settings) { ClientTablesVersion = request.masterVersion };
            byte[] response;
            if (endpoint.ForPlayer == null)
            {
                response = Serialize(endpoint.Open!(world, request), world.Now);
                world.Save();
            }
            else
            {
                Player player = GetPlayer(world, ((RequestBase)request).sessionId);
                // The digest covers the request's number, session and fields.
                string requestKey = $"{path} {request.hashCode}";
                if (store.Answer(player.UserId, requestKey) is { } savedResponse)
                    response = UpdateTime(savedResponse, world.Now);
                else
                {
                    response = Serialize(endpoint.ForPlayer(player, request), world.Now);
                    if (world.Save())
                        store.SaveAnswer(player.UserId, requestKey, response);
                }
            }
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

    static Player GetPlayer(World world, string? session) =>
        (string.IsNullOrEmpty(session) ? null : world.Find(PlayerKey.Session, session)) ?? throw new RequestException(SystemErrorCode.MISSMATCH_SESSION_ID);

    byte[] CreateErrorResponse(int status) =>
        Serialize(new ResponseBase { statusCode = status, errMessage = "" }, settings.Clock.GetUtcNow().ToUnixTimeSeconds());

    static byte[] Serialize(ResponseBase response, long now)
    {
        response.time = now;
        foreach (FieldInfo field in optionalFields.GetOrAdd(response.GetType(), FindOptionalFields))
            if (field.GetValue(response) == null)
                field.SetValue(response, field.FieldType == typeof(string) ? "" : Activator.CreateInstance(field.FieldType));
        return RecordJson.Write(response);
    }

    /// <summary>Texts and lists: the game reads them without asking whether they came.</summary>
    static FieldInfo[] FindOptionalFields(Type responseType) =>
        [.. responseType.GetFields().Where(field => field.FieldType == typeof(string) || MasterData.IsTable(field))];

    /// <summary>The game sets its clock by every answer, also by one that is given again.</summary>
    static byte[] UpdateTime(byte[] response, long now)
    {
        JsonNode json = JsonNode.Parse(response)!;
        json["time"] = now;
        return JsonSerializer.SerializeToUtf8Bytes(json);
    }
}

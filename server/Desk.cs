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
sealed class Desk(Calendar calendar, ContentFiles content, PlayerStore store, ServerSettings settings)
{
    const int DigestLength = 40;

    static readonly ConcurrentDictionary<Type, FieldInfo[]> optionalFields = new();

    readonly Lock turn = new();

    public byte[] Answer(string path, byte[] body)
    {
        try
        {
            if (!Calls.ByPath.TryGetValue(path, out Calls.Call? call))
                throw new Refusal(SystemErrorCode.SERVER_ERROR);
            RequestBaseAnonymous request = Read(call, body);
            lock (turn)
                return Run(path, call, request);
        }
        catch (Refusal refusal)
        {
            return Refuse(refusal.Status);
        }
        catch (Exception fault)
        {
            settings.Log($"{path}: {fault}");
            return Refuse(DiskRoom.IsLacking(fault, settings.DataFolder) ? SystemErrorCode.DISK_FULL : SystemErrorCode.SERVER_ERROR);
        }
    }

    /// <summary>The login of the player who came last; null when nobody ever played here.</summary>
    public (string Uuid, long AccountId)? LastPlayer()
    {
        lock (turn)
            return store.LastPlayer();
    }

    static RequestBaseAnonymous Read(Calls.Call call, byte[] body)
    {
        RequestBaseAnonymous request;
        try
        {
            request = call.Read(body);
        }
        catch (JsonException)
        {
            throw new Refusal(SystemErrorCode.REQUEST_PARAMETER);
        }
        return HasTrueDigest(body, request.hashCode) ? request : throw new Refusal(SystemErrorCode.REQUEST_PARAMETER);
    }

    /// <summary>The digest was made of the same text with the shared word in its place.</summary>
    static bool HasTrueDigest(byte[] body, string? digest)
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

    byte[] Run(string path, Calls.Call call, RequestBaseAnonymous request)
    {
        store.Begin();
        try
        {
            var world = new World(calendar, content, store, settings) { ClientTablesVersion = request.masterVersion };
            byte[] answer;
            if (call.OfPlayer == null)
            {
                answer = Write(call.Open!(world, request), world.Now);
                world.Save();
            }
            else
            {
                Player player = PlayerOf(world, ((RequestBase)request).sessionId);
                // The digest covers the request's number, session and fields.
                string name = $"{path} {request.hashCode}";
                if (store.Answer(player.UserId, name) is { } given)
                    answer = WithTime(given, world.Now);
                else
                {
                    answer = Write(call.OfPlayer(player, request), world.Now);
                    if (world.Save())
                        store.SaveAnswer(player.UserId, name, answer);
                }
            }
            store.Commit();
            store.BackUpIfDue(world.Now);
            return answer;
        }
        catch
        {
            store.Rollback();
            throw;
        }
    }

    static Player PlayerOf(World world, string? session) =>
        (string.IsNullOrEmpty(session) ? null : world.Find(PlayerKey.Session, session)) ?? throw new Refusal(SystemErrorCode.MISSMATCH_SESSION_ID);

    byte[] Refuse(int status) =>
        Write(new ResponseBase { statusCode = status, errMessage = "" }, settings.Clock.GetUtcNow().ToUnixTimeSeconds());

    static byte[] Write(ResponseBase answer, long now)
    {
        answer.time = now;
        foreach (FieldInfo field in optionalFields.GetOrAdd(answer.GetType(), OptionalFields))
            if (field.GetValue(answer) == null)
                field.SetValue(answer, field.FieldType == typeof(string) ? "" : Activator.CreateInstance(field.FieldType));
        return RecordJson.Write(answer);
    }

    /// <summary>Texts and lists: the game reads them without asking whether they came.</summary>
    static FieldInfo[] OptionalFields(Type answer) =>
        [.. answer.GetFields().Where(field => field.FieldType == typeof(string) || MasterData.IsTable(field))];

    /// <summary>The game sets its clock by every answer, also by one that is given again.</summary>
    static byte[] WithTime(byte[] answer, long now)
    {
        JsonNode json = JsonNode.Parse(answer)!;
        json["time"] = now;
        return JsonSerializer.SerializeToUtf8Bytes(json);
    }
}

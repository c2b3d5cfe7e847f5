/*
 * Plays the part of the game client towards a server. LogIn creates an account and opens a
 * session, and Post numbers, signs and sends each request and returns the decoded answer. The
 * session ID from the login is kept and added to later requests that derive from RequestBase, so
 * LogIn has to run before those. The request counter isn't synchronized, so one thread at a time
 * should use a session.
 */
using System.Reflection;
using net;
using vosk;

namespace Velmira.Bench;

/// <summary>Sends signed requests to a server as one player.</summary>
sealed class Session(HttpClient http, string address)
{
    int requestId;
    string sessionId = "";

    public string Uuid { get; } = Guid.NewGuid().ToString();

    public long AccountId { get; private set; }

    /// <summary>Creates a player, logs in, and selects the starter cards.</summary>
    public void LogIn()
    {
        AccountId = Post<ResponseAccountCreate>(new RequestAccountCreate { uuid = Uuid, name = "Bench" }).accountId;
        // Needs the account ID from the previous answer, and its own answer supplies the session
        // ID for the requests after it.
        sessionId = Post<ResponseAccountLogin>(new RequestAccountLogin { uuid = Uuid, accountId = AccountId }).sessionId;
        Post<ResponseUserModifyStep>(new RequestUserModifyStep { initCardSetId = "tutorial_card_set_1" });
    }

    public T Post<T>(RequestBaseAnonymous request) where T : ResponseBase
    {
        // The path comes from the attribute on the request's runtime type. A request class without
        // it ends in a NullReferenceException.
        string path = request.GetType().GetCustomAttribute<EndpointAttribute>()!.Path;
        request.requestId = ++requestId;
        if (request is RequestBase withSession)
            withSession.sessionId = sessionId;

        // While the hash is calculated, its own field contains a placeholder.
        request.hashCode = Settings.HashPlaceholder;
        // Computed after the request ID and session ID are set, so that the hashed text belongs to
        // the request as it is sent.
        request.hashCode = vosk.Web.GetHash(request.ToString());

        var content = new ByteArrayContent(RecordJson.Write(request)) { Headers = { ContentType = new("application/json") } };
        using var message = new HttpRequestMessage(HttpMethod.Post, $"{address}/{path}") { Content = content };
        using HttpResponseMessage response = http.Send(message);
        using var body = new MemoryStream();
        response.Content.ReadAsStream().CopyTo(body);

        T record = RecordJson.Read<T>(body.ToArray());
        // A status code other than 0 becomes an exception, so callers only get successful answers.
        return record.statusCode == 0 ? record : throw new InvalidOperationException($"{path}: {record.statusCode}");
    }
}

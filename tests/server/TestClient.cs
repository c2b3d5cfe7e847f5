using System.Reflection;
using System.Security.Cryptography;
using System.Text;
using net;
using vosk;

namespace Velmira.Tests;

/// <summary>Sends requests to the server, as the game does.</summary>
sealed class TestClient(Func<string> address) : IDisposable
{
    /// <summary>Status code of successful responses.</summary>
    public const int Success = 0;

    readonly HttpClient http = new();
    int requestId;

    public string Uuid { get; } = Guid.NewGuid().ToString();
    public long AccountId { get; private set; }
    public string SessionId { get; set; } = "";
    public byte[] LastRequestBody { get; private set; } = [];

    /// <summary>Creates a player who has just chosen the first idol.</summary>
    public static TestClient CreateNewPlayer(TestServer server, string name = "あかり")
    {
        var client = new TestClient(() => server.Address);
        client.CreateAccount(name);
        client.LogIn();
        client.Post<ResponseUserModifyStep>(new RequestUserModifyStep { initCardSetId = "tutorial_card_set_1" });
        return client;
    }

    /// <summary>Creates a player who has finished the tutorial.</summary>
    public static TestClient CreatePlayerAfterTutorial(TestServer server, string name = "あかり")
    {
        TestClient client = CreateNewPlayer(server, name);
        for (int step = 1; step <= 3; step++)
            client.Post<ResponseUserModifyStep>(new RequestUserModifyStep { stepId = step, initCardSetId = "" });
        return client;
    }

    public ResponseAccountCreate CreateAccount(string name)
    {
        var response = Post<ResponseAccountCreate>(new RequestAccountCreate { uuid = Uuid, name = name });
        AccountId = response.accountId;
        return response;
    }

    public ResponseAccountLogin LogIn() =>
        Post<ResponseAccountLogin>(new RequestAccountLogin { uuid = Uuid, accountId = AccountId, deviceToken = "" });

    public ResponseUserProfile GetProfile() => Post<ResponseUserProfile>(new RequestUserProfile());

    /// <summary>Sends a request and asserts that it succeeds.</summary>
    public T Post<T>(RequestBaseAnonymous request) where T : ResponseBase
    {
        T response = RecordJson.Read<T>(Send(GetPath(request), Sign(request)));
        Assert.Equal(Success, response.statusCode);
        if (response.sessionId != "")
            SessionId = response.sessionId;
        return response;
    }

    /// <summary>Sends a request and returns the status code of the response.</summary>
    public int PostForStatus(RequestBaseAnonymous request) =>
        RecordJson.Read<ResponseBase>(Send(GetPath(request), Sign(request))).statusCode;

    public static string GetPath(RequestBaseAnonymous request) => request.GetType().GetCustomAttribute<EndpointAttribute>()!.Path;

    /// <summary>Fills the common fields of a request and returns its body.</summary>
    public byte[] Sign(RequestBaseAnonymous request)
    {
        request.platformId = PlatformId.Android;
        request.osVersion = "Linux";
        request.deviceName = "Test";
        request.appVersion = "1.0";
        request.locale = "ja";
        request.requestId = ++requestId;
        if (request is RequestBase requestWithSession)
            requestWithSession.sessionId = SessionId;
        // While the hash is calculated, its own field contains a placeholder.
        request.hashCode = Settings.HashPlaceholder;
        request.hashCode = Convert.ToHexStringLower(SHA1.HashData(RecordJson.Write(request)));
        LastRequestBody = RecordJson.Write(request);
        return LastRequestBody;
    }

    /// <summary>Sends the body of a request and returns the body of the response.</summary>
    public byte[] Send(string path, byte[] body)
    {
        var content = new ByteArrayContent(body) { Headers = { ContentType = new("application/json") } };
        using var message = new HttpRequestMessage(HttpMethod.Post, $"{address()}/{path}") { Content = content };
        using HttpResponseMessage response = http.Send(message);
        Assert.Equal(200, (int)response.StatusCode);
        using var responseBody = new MemoryStream();
        response.Content.ReadAsStream().CopyTo(responseBody);
        return responseBody.ToArray();
    }

    /// <summary>Downloads a page or file.</summary>
    public string Get(string path)
    {
        using HttpResponseMessage response = http.Send(new HttpRequestMessage(HttpMethod.Get, address() + path));
        Assert.Equal(200, (int)response.StatusCode);
        using var reader = new StreamReader(response.Content.ReadAsStream(), Encoding.UTF8);
        return reader.ReadToEnd();
    }

    public void Dispose() => http.Dispose();
}

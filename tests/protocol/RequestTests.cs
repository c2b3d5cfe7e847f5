using System.Net;
using System.Security.Cryptography;
using System.Text;
using kxpackage;
using net;
using vosk;

namespace Velmira.Tests.Protocol;

public sealed class RequestTests : IDisposable
{
    readonly TestDevice device = new();
    readonly List<byte[]> receivedBodies = [];

    public void Dispose() => device.Dispose();

    [Theory]
    [InlineData(200, """{"statusCode":0,"resource":{"payJewel":7}}""", 0, 1, null, null)]
    [InlineData(200, """{"statusCode":105003,"errMessage":"poor"}""", 105003, 1, null, "0 105003")]
    [InlineData(200, """{"statusCode":500,"errMessage":"oops"}""", 500, 1, null, "0 500")]
    [InlineData(200, """{"statusCode":""", 1000, 1, null, "0 0")]
    [InlineData(200, "null", 1000, 1, null, "0 0")]
    [InlineData(503, "", 10503, 3, "503 Service Unavailable", "503 0")]
    [InlineData(0, "", 10000, 3, "any", "0 0")]
    public void Callback_runs_once_for_every_outcome(int status, string responseBody, int code, int attempts, string? message, string? dialog)
    {
        MasterTables.Load(new() { masterMessage = [new("msg_lb_0170", "{0} {1}", 1)] });
        using var server = StartServer(_ => (status, responseBody));
        var (response, error) = device.Call<ResponseShopExpandBox>(WebAPI.ShopExpandBox);
        Assert.Equal((code, code), (error, response.statusCode));
        Assert.Equal(code == 0 ? 7 : null, response.resource?.payJewel);
        Assert.Equal(message != null, response.errMessage != null);
        if (message != "any")
            Assert.Equal(message, response.errMessage);
        Assert.Equal(attempts, receivedBodies.Count);
        Assert.Equal(dialog, CommonDialog.Instance.IsOpen() ? device.Host.Text("CommonDialog/Window/text").Trim() : null);
        Assert.All(receivedBodies, body => Assert.Equal(receivedBodies[0], body));
    }

    [Fact]
    public void Subscriber_gets_the_error_message_of_the_server()
    {
        using var server = StartServer(_ => (200, """{"statusCode":500,"errMessage":"oops"}"""));
        Exception? error = null;
        WebAPI.UserHomeAsOnceObservable().Subscribe(_ => { }, exception => error = exception);
        device.Host.RunUntil(() => error != null);
        Assert.Equal("oops", Assert.IsType<SystemNetworkException>(error).errorMessage);
    }

    [Fact]
    public void Hash_matches_the_sent_bytes()
    {
        using var server = StartServer(_ => (200, "{}"));
        device.Call<ResponseUserModifyName>(callback => WebAPI.UserModifyName(callback, "桜<&>\"+'"));
        string body = Encoding.UTF8.GetString(receivedBodies.Single());
        string hash = RecordJson.Read<RequestUserModifyName>(receivedBodies[0]).hashCode;
        Assert.Equal(hash, Convert.ToHexStringLower(SHA1.HashData(Encoding.UTF8.GetBytes(body.Replace(hash, Settings.HashPlaceholder)))));
        Assert.Matches("^[0-9a-f]{40}$", hash);
    }

    [Fact]
    public void Error_response_updates_session_and_clock()
    {
        using var server = StartServer(body =>
            (200, body.Contains("\"sessionId\":\"new\"") ? "{}" : """{"statusCode":101003,"sessionId":"new","time":1000000}"""));
        Assert.Equal(101003, device.Call<ResponseUserHome>(WebAPI.UserHome).Code);
        Assert.Equal(1_000_000, DateTimeHelper.JstNow().GetUnixtime());
        Assert.Equal(0, device.Call<ResponseUserHome>(WebAPI.UserHome).Code);
        Assert.Equal("new", vosk.Web.GetSessionId());
    }

    [Fact]
    public void Embedded_server_requires_the_password()
    {
        using var server = new TestServer(password: "right");
        Settings.Host = server.Address;
        foreach (var (password, code) in new[] { (null, 10401), ("wrong", 10401), ("right", 0) })
        {
            Http.OwnServer = password == null ? null : (server.Address, password);
            Assert.Equal(code, device.Call<ResponseAccountBoot>(WebAPI.AccountBoot).Code);
        }
    }

    [Fact]
    public void Retry_reuses_the_request_id()
    {
        using var server = StartServer(_ => (200, "{}"));
        Assert.Equal(1, SendAndGetId());
        Assert.Equal(2, SendAndGetId());
        Assert.Equal(2, SendAndGetId(isRetry: true));
        Assert.Equal(3, SendAndGetId());

        // The first attempts were never sent, so the retry gets a new ID.
        SendOffline();
        SendOffline(isRetry: true);
        Assert.Equal(4, SendAndGetId(isRetry: true));

        // The request was sent and only its retry failed, so the next retry keeps the ID.
        Assert.Equal(5, SendAndGetId());
        SendOffline(isRetry: true);
        Assert.Equal(5, SendAndGetId(isRetry: true));
        Assert.Equal(6, SendAndGetId());

        int SendAndGetId(bool isRetry = false)
        {
            Assert.Equal(0, Send(isOnline: true, isRetry));
            return RecordJson.Read<RequestShopRecoverStamina>(receivedBodies[^1]).requestId;
        }

        void SendOffline(bool isRetry = false) => Assert.Equal(9001, Send(isOnline: false, isRetry));

        int Send(bool isOnline, bool isRetry)
        {
            Device.IsOnline = isOnline;
            vosk.Web.SetRetryMode(isRetry);
            return device.Call<ResponseShopRecoverStamina>(WebAPI.ShopRecoverStamina).Code;
        }
    }

    [Fact]
    public void Request_ids_continue_after_a_restart_and_wrap_around()
    {
        Prefs.Set(vosk.Web.prefskey_requestId, 0x6FFFFFFE);
        net.Web.Initialize();
        Assert.Equal(0x6FFFFFFF, vosk.Web.CreateRequestId());
        net.Web.Terminate();
        device.Restart();
        net.Web.Initialize();
        Assert.Equal([1, 2], [vosk.Web.CreateRequestId(), vosk.Web.CreateRequestId()]);
    }

    [Fact]
    public void Request_without_a_callback_is_sent()
    {
        using var server = StartServer(_ => (200, "{}"));
        WebAPI.ReportCrashLog(null, "text");
        device.Host.RunUntil(() => receivedBodies.Count == 1);
        Assert.DoesNotContain("sessionId", Encoding.UTF8.GetString(receivedBodies[0]));
    }

    TestWebServer StartServer(Func<string, (int, string)> getResponse)
    {
        var server = new TestWebServer((HttpListenerRequest request) =>
        {
            receivedBodies.Add(TestWebServer.ReadBody(request));
            return getResponse(Encoding.UTF8.GetString(receivedBodies[^1]));
        });
        Settings.Host = server.Address;
        return server;
    }
}

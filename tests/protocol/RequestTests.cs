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

    [Fact]
    public void Successful_response_reaches_the_callback()
    {
        using var server = StartServer(_ => (200, """{"statusCode":0,"resource":{"payJewel":7}}"""));
        var (response, code) = device.Call<ResponseShopExpandBox>(WebAPI.ShopExpandBox);

        Assert.Equal(0, code);
        Assert.Equal(7, response.resource.payJewel);
        Assert.Null(response.errMessage);
        Assert.Single(receivedBodies);
        Assert.False(CommonDialog.Instance.IsOpen());
    }

    [Theory]
    [InlineData("""{"statusCode":105003,"errMessage":"poor"}""", SystemErrorCode.JEWEL_NOT_ENOUGHED, "HTTP 0, status 105003")]
    [InlineData("""{"statusCode":500,"errMessage":"oops"}""", 500, "HTTP 0, status 500")]
    [InlineData("""{"statusCode":""", AppErrorCode.FATAL_ERROR, "HTTP 0, status 0")]
    [InlineData("null", AppErrorCode.FATAL_ERROR, "HTTP 0, status 0")]
    public void Request_with_an_error_response_is_not_repeated(string responseBody, int expectedCode, string expectedDialog)
    {
        using var server = StartServer(_ => (200, responseBody));
        Assert.Null(SendAndExpectError(expectedCode, expectedDialog).errMessage);
        Assert.Single(receivedBodies);
    }

    [Theory]
    [InlineData(503, AppErrorCode.WWW_ERROR + 503, "HTTP 503, status 0", "503 Service Unavailable")]
    // The message for an aborted connection depends on the operating system.
    [InlineData(TestWebServer.ConnectionAborted, AppErrorCode.WWW_ERROR, "HTTP 0, status 0", "")]
    public void Request_without_a_response_is_sent_three_times(int httpStatus, int expectedCode, string expectedDialog, string expectedMessage)
    {
        using var server = StartServer(_ => (httpStatus, ""));
        Assert.StartsWith(expectedMessage, SendAndExpectError(expectedCode, expectedDialog).errMessage);
        Assert.Equal([receivedBodies[0], receivedBodies[0], receivedBodies[0]], receivedBodies);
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

        // The game calculates the hash while its field still contains the placeholder.
        byte[] hashedBytes = Encoding.UTF8.GetBytes(body.Replace(hash, Settings.HashPlaceholder));
        Assert.Equal(Convert.ToHexStringLower(SHA1.HashData(hashedBytes)), hash);
    }

    [Fact]
    public void Error_response_updates_session_and_clock()
    {
        const int ServerTime = 1_000_000;
        string error = $$"""{"statusCode":{{SystemErrorCode.MISSMATCH_SESSION_ID}},"sessionId":"new","time":{{ServerTime}}}""";
        using var server = StartServer(body => (200, body.Contains("\"sessionId\":\"new\"") ? "{}" : error));

        Assert.Equal(SystemErrorCode.MISSMATCH_SESSION_ID, device.Call<ResponseUserHome>(WebAPI.UserHome).Code);
        Assert.Equal("new", vosk.Web.GetSessionId());
        Assert.Equal(ServerTime, DateTimeHelper.JstNow().GetUnixtime());

        Assert.Equal(0, device.Call<ResponseUserHome>(WebAPI.UserHome).Code);
    }

    [Theory]
    [InlineData(null, AppErrorCode.WWW_ERROR + 401)]
    [InlineData("wrong", AppErrorCode.WWW_ERROR + 401)]
    [InlineData("right", AppErrorCode.SUCCESS)]
    public void Embedded_server_requires_the_password(string? password, int expectedCode)
    {
        using var server = new TestServer(password: "right");
        Settings.Host = server.Address;
        Http.OwnServer = password == null ? null : (server.Address, password);
        Assert.Equal(expectedCode, device.Call<ResponseAccountBoot>(WebAPI.AccountBoot).Code);
    }

    [Fact]
    public void Retry_reuses_the_request_id()
    {
        using var server = StartServer(_ => (200, "{}"));
        int id = SendAndGetId();
        Assert.Equal(id + 1, SendAndGetId());
        Assert.Equal(id + 1, SendAndGetId(isRetry: true));
        Assert.Equal(id + 2, SendAndGetId());
    }

    [Fact]
    public void Retry_gets_a_new_request_id_if_no_attempt_was_sent()
    {
        using var server = StartServer(_ => (200, "{}"));
        int previousId = SendAndGetId();
        SendOffline();
        SendOffline(isRetry: true);
        Assert.Equal(previousId + 1, SendAndGetId(isRetry: true));
    }

    [Fact]
    public void Retry_reuses_the_request_id_if_only_an_earlier_retry_was_not_sent()
    {
        using var server = StartServer(_ => (200, "{}"));
        int id = SendAndGetId();
        SendOffline(isRetry: true);
        Assert.Equal(id, SendAndGetId(isRetry: true));
        Assert.Equal(id + 1, SendAndGetId());
    }

    [Fact]
    public void Request_ids_continue_after_a_restart_and_wrap_around()
    {
        const int MaxRequestId = 0x6FFFFFFF;
        Prefs.Set(vosk.Web.prefskey_requestId, MaxRequestId - 1);
        net.Web.Initialize();
        Assert.Equal(MaxRequestId, vosk.Web.CreateRequestId());

        net.Web.Terminate();
        device.Restart();
        net.Web.Initialize();
        Assert.Equal(1, vosk.Web.CreateRequestId());
        Assert.Equal(2, vosk.Web.CreateRequestId());
    }

    [Fact]
    public void Crash_log_is_sent_without_a_callback_or_session()
    {
        using var server = StartServer(_ => (200, "{}"));
        WebAPI.ReportCrashLog(null, "text");
        device.Host.RunUntil(() => receivedBodies.Count == 1);
        Assert.DoesNotContain("sessionId", Encoding.UTF8.GetString(receivedBodies[0]));
    }

    /// <summary>Sends a request and checks that its error reaches the callback and the error dialog.</summary>
    ResponseShopExpandBox SendAndExpectError(int expectedCode, string expectedDialog)
    {
        MasterTables.LoadMessages((MessageId.ConnectionErrorCode, "HTTP {0}, status {1}"));
        var (response, code) = device.Call<ResponseShopExpandBox>(WebAPI.ShopExpandBox);
        Assert.Equal(expectedCode, code);
        Assert.Equal(expectedCode, response.statusCode);
        Assert.True(CommonDialog.Instance.IsOpen());
        Assert.Equal(expectedDialog, device.Host.Text("CommonDialog/Window/text").Trim());
        return response;
    }

    int SendAndGetId(bool isRetry = false)
    {
        Assert.Equal(AppErrorCode.SUCCESS, Send(isOnline: true, isRetry));
        return RecordJson.Read<RequestShopRecoverStamina>(receivedBodies[^1]).requestId;
    }

    void SendOffline(bool isRetry = false) => Assert.Equal(AppErrorCode.NETWORK_NOT_REACHABLE_ERROR, Send(isOnline: false, isRetry));

    int Send(bool isOnline, bool isRetry)
    {
        Device.IsOnline = isOnline;
        vosk.Web.SetRetryMode(isRetry);
        return device.Call<ResponseShopRecoverStamina>(WebAPI.ShopRecoverStamina).Code;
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

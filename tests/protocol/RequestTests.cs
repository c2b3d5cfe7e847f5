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
        using var server = StartServer("""{"statusCode":0,"resource":{"payJewel":7}}""");

        var (response, code) = device.Call<ResponseShopExpandBox>(WebAPI.ShopExpandBox);

        Assert.Equal(AppErrorCode.SUCCESS, code);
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
        MasterTables.LoadMessages((MessageId.ConnectionErrorCode, "HTTP {0}, status {1}"));
        using var server = StartServer(responseBody);

        var (response, code) = device.Call<ResponseShopExpandBox>(WebAPI.ShopExpandBox);

        Assert.Single(receivedBodies);
        Assert.Equal(expectedCode, code);
        Assert.Equal(expectedCode, response.statusCode);
        AssertErrorDialogShows(expectedDialog);
        // The callback doesn't receive the server's message. The dialog shows a text from the master data instead.
        Assert.Null(response.errMessage);
    }

    [Theory]
    [InlineData(503, AppErrorCode.WWW_ERROR + 503, "HTTP 503, status 0", "503 Service Unavailable")]
    // The message for an aborted connection depends on the operating system.
    [InlineData(TestWebServer.ConnectionAborted, AppErrorCode.WWW_ERROR, "HTTP 0, status 0", "")]
    public void Request_without_a_response_is_sent_three_times(int httpStatus, int expectedCode, string expectedDialog, string expectedMessage)
    {
        MasterTables.LoadMessages((MessageId.ConnectionErrorCode, "HTTP {0}, status {1}"));
        using var server = StartServer("", httpStatus);

        var (response, code) = device.Call<ResponseShopExpandBox>(WebAPI.ShopExpandBox);

        byte[] request = receivedBodies[0];
        Assert.Equal([request, request, request], receivedBodies);
        Assert.Equal(expectedCode, code);
        Assert.Equal(expectedCode, response.statusCode);
        Assert.StartsWith(expectedMessage, response.errMessage);
        AssertErrorDialogShows(expectedDialog);
    }

    [Fact]
    public void Subscriber_gets_the_error_message_of_the_server()
    {
        using var server = StartServer("""{"statusCode":500,"errMessage":"oops"}""");
        Exception? error = null;

        WebAPI.UserHomeAsOnceObservable().Subscribe(_ => { }, exception => error = exception);
        device.Host.RunUntil(() => error != null);

        Assert.Equal("oops", Assert.IsType<SystemNetworkException>(error).errorMessage);
    }

    [Fact]
    public void Hash_matches_the_sent_bytes()
    {
        using var server = StartServer("{}");

        device.Call<ResponseUserModifyName>(static callback => WebAPI.UserModifyName(callback, "桜<&>\"+'"));

        string body = Encoding.UTF8.GetString(receivedBodies.Single());
        string hash = RecordJson.Read<RequestUserModifyName>(body).hashCode;

        // The game calculates the hash while its field still contains the placeholder.
        byte[] hashedBytes = Encoding.UTF8.GetBytes(body.Replace(hash, Settings.HashPlaceholder));
        Assert.Equal(Convert.ToHexStringLower(SHA1.HashData(hashedBytes)), hash);
    }

    [Fact]
    public void Error_response_updates_session_and_clock()
    {
        const int ServerTime = 1_000_000;
        using var server = StartServer($$"""{"statusCode":{{SystemErrorCode.MISSMATCH_SESSION_ID}},"sessionId":"new","time":{{ServerTime}}}""");

        device.Call<ResponseUserHome>(WebAPI.UserHome);

        Assert.Equal("new", vosk.Web.GetSessionId());
        Assert.Equal(ServerTime, DateTimeHelper.JstNow().GetUnixtime());
    }

    [Fact]
    public void Next_request_contains_the_session_from_the_last_response()
    {
        using var server = StartServer("""{"sessionId":"new"}""");
        device.Call<ResponseUserHome>(WebAPI.UserHome);

        device.Call<ResponseUserHome>(WebAPI.UserHome);

        Assert.Equal("new", RecordJson.Read<RequestUserHome>(receivedBodies[^1]).sessionId);
    }

    [Theory]
    [InlineData(null, AppErrorCode.WWW_ERROR + 401)]
    [InlineData("wrong", AppErrorCode.WWW_ERROR + 401)]
    [InlineData("right", AppErrorCode.SUCCESS)]
    public void Embedded_server_requires_the_password(string? password, int expectedCode)
    {
        using var server = new TestServer(password: "right");
        Settings.Host = server.Address;
        Http.EmbeddedServer = password == null ? null : (server.Address, password);

        int code = device.Call<ResponseAccountBoot>(WebAPI.AccountBoot).Code;

        Assert.Equal(expectedCode, code);
    }

    [Fact]
    public void Retry_reuses_the_request_id()
    {
        using var server = StartServer("{}");
        int firstId = SendAndGetId();

        int secondId = SendAndGetId();
        int retryId = SendAndGetId(isRetry: true);
        int thirdId = SendAndGetId();

        Assert.Equal(firstId + 1, secondId);
        Assert.Equal(secondId, retryId);
        Assert.Equal(secondId + 1, thirdId);
    }

    [Fact]
    public void Retry_gets_a_new_request_id_if_no_attempt_was_sent()
    {
        using var server = StartServer("{}");
        int previousId = SendAndGetId();

        SendOffline();
        SendOffline(isRetry: true);
        int retryId = SendAndGetId(isRetry: true);

        Assert.Equal(previousId + 1, retryId);
    }

    [Fact]
    public void Unsent_retry_does_not_change_the_request_id()
    {
        using var server = StartServer("{}");
        int id = SendAndGetId();

        SendOffline(isRetry: true);
        int retryId = SendAndGetId(isRetry: true);
        int nextId = SendAndGetId();

        Assert.Equal(id, retryId);
        Assert.Equal(id + 1, nextId);
    }

    [Fact]
    public void Request_ids_continue_after_a_restart()
    {
        net.Web.Initialize();
        int previousId = vosk.Web.CreateRequestId();
        net.Web.Terminate();

        device.Restart();
        net.Web.Initialize();

        Assert.Equal(previousId + 1, vosk.Web.CreateRequestId());
    }

    [Fact]
    public void Request_ids_start_again_after_the_highest_one()
    {
        const int MaxRequestId = 0x6FFFFFFF;
        Prefs.Set(vosk.Web.prefskey_requestId, MaxRequestId - 1);
        net.Web.Initialize();

        int[] ids = [vosk.Web.CreateRequestId(), vosk.Web.CreateRequestId(), vosk.Web.CreateRequestId()];

        Assert.Equal([MaxRequestId, 1, 2], ids);
    }

    [Fact]
    public void Crash_log_is_sent_without_a_callback_or_session()
    {
        using var server = StartServer("{}");

        WebAPI.ReportCrashLog(null, "text");
        device.Host.RunUntil(() => receivedBodies.Count == 1);

        Assert.DoesNotContain("sessionId", Encoding.UTF8.GetString(receivedBodies[0]));
    }

    void AssertErrorDialogShows(string text)
    {
        Assert.True(CommonDialog.Instance.IsOpen());
        Assert.Equal(text, device.Host.Text("CommonDialog/Window/text").Trim());
    }

    /// <summary>Sends a request and returns the ID that the server has received.</summary>
    int SendAndGetId(bool isRetry = false)
    {
        int code = Send(isOnline: true, isRetry);
        Assert.Equal(AppErrorCode.SUCCESS, code);
        return RecordJson.Read<RequestShopRecoverStamina>(receivedBodies[^1]).requestId;
    }

    /// <summary>Tries to send a request without a network.</summary>
    void SendOffline(bool isRetry = false)
    {
        int code = Send(isOnline: false, isRetry);
        Assert.Equal(AppErrorCode.NETWORK_NOT_REACHABLE_ERROR, code);
    }

    int Send(bool isOnline, bool isRetry)
    {
        Device.IsOnline = isOnline;
        vosk.Web.SetRetryMode(isRetry);
        return device.Call<ResponseShopRecoverStamina>(WebAPI.ShopRecoverStamina).Code;
    }

    /// <summary>Starts a server that gives the same response to every request.</summary>
    TestWebServer StartServer(string response, int httpStatus = 200)
    {
        var server = new TestWebServer((HttpListenerRequest request) =>
        {
            receivedBodies.Add(TestWebServer.ReadBody(request));
            return (httpStatus, response);
        });
        Settings.Host = server.Address;
        return server;
    }
}

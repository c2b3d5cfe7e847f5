using System.Net;
using System.Security.Cryptography;
using System.Text;
using kxpackage;
using net;
using vosk;

namespace Velmira.Tests.Protocol;

public sealed class RequestTests : IDisposable
{
    readonly ProtocolWorld world = new();
    readonly List<byte[]> received = [];

    public void Dispose() => world.Dispose();

    [Theory]
    [InlineData(200, """{"statusCode":0,"resource":{"payJewel":7}}""", 0, 1, null, null)]
    [InlineData(200, """{"statusCode":105003,"errMessage":"poor"}""", 105003, 1, null, "0 105003")]
    [InlineData(200, """{"statusCode":500,"errMessage":"oops"}""", 500, 1, null, "0 500")]
    [InlineData(200, """{"statusCode":""", 1000, 1, null, "0 0")]
    [InlineData(200, "null", 1000, 1, null, "0 0")]
    [InlineData(503, "", 10503, 3, "503 Service Unavailable", "503 0")]
    [InlineData(0, "", 10000, 3, "any", "0 0")]
    public void Each_outcome_calls_back_once(int status, string answer, int code, int attempts, string? message, string? dialog)
    {
        MasterTables.Load(new() { masterMessage = [new("msg_lb_0170", "{0} {1}", 1)] });
        using var server = Answering(_ => (status, answer));
        var (response, error) = world.Call<ResponseShopExpandBox>(WebAPI.ShopExpandBox);
        Assert.Equal((code, code), (error, response.statusCode));
        Assert.Equal(code == 0 ? 7 : null, response.resource?.payJewel);
        Assert.Equal(message != null, response.errMessage != null);
        Assert.True(message is null or "any" || message == response.errMessage);
        Assert.Equal(attempts, received.Count);
        Assert.Equal(dialog, CommonDialog.Instance.IsOpen() ? world.Host.Text("CommonDialog/Window/text").Trim() : null);
        Assert.All(received, body => Assert.Equal(received[0], body));
    }

    [Fact]
    public void Who_subscribes_hears_the_servers_words()
    {
        using var server = Answering(_ => (200, """{"statusCode":500,"errMessage":"oops"}"""));
        Exception? refusal = null;
        WebAPI.UserHomeAsOnceObservable().Subscribe(_ => { }, failure => refusal = failure);
        world.Host.Until(() => refusal != null);
        Assert.Equal("oops", Assert.IsType<SystemNetworkException>(refusal).errorMessage);
    }

    [Fact]
    public void The_digest_is_that_of_the_bytes_sent()
    {
        using var server = Answering(_ => (200, "{}"));
        world.Call<ResponseUserModifyName>(callback => WebAPI.UserModifyName(callback, "桜<&>\"+'"));
        string body = Encoding.UTF8.GetString(received.Single());
        string digest = RecordJson.Read<RequestUserModifyName>(received[0]).hashCode;
        Assert.Equal(digest, Convert.ToHexStringLower(SHA1.HashData(Encoding.UTF8.GetBytes(body.Replace(digest, Settings.DigestWord)))));
        Assert.Matches("^[0-9a-f]{40}$", digest);
    }

    [Fact]
    public void Even_a_refusal_moves_the_session_and_the_clock()
    {
        using var server = Answering(body =>
            (200, body.Contains("\"sessionId\":\"new\"") ? "{}" : """{"statusCode":101003,"sessionId":"new","time":1000000}"""));
        Assert.Equal(101003, world.Call<ResponseUserHome>(WebAPI.UserHome).Code);
        Assert.Equal(1_000_000, DateTimeHelper.JstNow().GetUnixtime());
        Assert.Equal(0, world.Call<ResponseUserHome>(WebAPI.UserHome).Code);
        Assert.Equal("new", vosk.Web.GetSessionId());
    }

    [Fact]
    public void The_games_own_server_answers_no_other_program()
    {
        using var server = new TestServer(password: "right");
        Settings.Host = server.Address;
        foreach (var (password, code) in new[] { (null, 10401), ("wrong", 10401), ("right", 0) })
        {
            Http.OwnServer = password == null ? null : (server.Address, password);
            Assert.Equal(code, world.Call<ResponseAccountBoot>(WebAPI.AccountBoot).Code);
        }
    }

    [Fact]
    public void A_retry_goes_out_with_the_id_of_its_request()
    {
        using var server = Answering(_ => (200, "{}"));
        int Send(bool online = true, bool retry = false)
        {
            Device.Online = online;
            vosk.Web.SetRetryMode(retry);
            int code = world.Call<ResponseShopRecoverStamina>(WebAPI.ShopRecoverStamina).Code;
            return code == 0 ? RecordJson.Read<RequestShopRecoverStamina>(received[^1]).requestId : -code;
        }

        Assert.Equal([1, 2, 2, 3], [Send(), Send(), Send(retry: true), Send()]);
        // Nothing was sent, so the retry is a request of its own, however often the network fails.
        Assert.Equal([-9001, -9001, 4], [Send(online: false), Send(online: false, retry: true), Send(retry: true)]);
        // The request went out; the network fails only at its retry.
        Assert.Equal([5, -9001, 5, 6], [Send(), Send(online: false, retry: true), Send(retry: true), Send()]);
    }

    [Fact]
    public void Request_ids_go_on_after_a_restart_and_begin_again_after_the_last()
    {
        Prefs.Set(vosk.Web.prefskey_requestId, 0x6FFFFFFE);
        net.Web.Initialize();
        Assert.Equal(0x6FFFFFFF, vosk.Web.CreateRequestId());
        net.Web.Terminate();
        world.Restart();
        net.Web.Initialize();
        Assert.Equal([1, 2], [vosk.Web.CreateRequestId(), vosk.Web.CreateRequestId()]);
    }

    [Fact]
    public void Without_a_callback_the_request_is_still_sent()
    {
        using var server = Answering(_ => (200, "{}"));
        WebAPI.ReportCrashLog(null, "text");
        world.Host.Until(() => received.Count == 1);
        Assert.DoesNotContain("sessionId", Encoding.UTF8.GetString(received[0]));
    }

    TestWebServer Answering(Func<string, (int, string)> answer)
    {
        var server = new TestWebServer((HttpListenerRequest request) =>
        {
            received.Add(TestWebServer.ReadBody(request));
            return answer(Encoding.UTF8.GetString(received[^1]));
        });
        Settings.Host = server.Address;
        return server;
    }
}

using vosk;

namespace Velmira.Tests.Protocol;

/// <summary>Tests the configuration document, which the game downloads first to find its server.</summary>
public sealed class ConfigurationTests : IDisposable
{
    /// <summary>This version of the game, as used in the server list.</summary>
    const string Version = Define.requestConfigVersion_iOS;

    readonly TestDevice device = new();
    readonly TestWebServer server;
    readonly List<string> requestedPaths = [];
    string response = "";
    int httpStatus = 200;

    public ConfigurationTests()
    {
        server = new TestWebServer(request =>
        {
            requestedPaths.Add(request.Url!.PathAndQuery);
            return (httpStatus, response);
        });
        Settings.Host = server.Address;
    }

    public void Dispose()
    {
        server.Dispose();
        device.Dispose();
    }

    /// <param name="servers">The entries of the server list. This game runs in the environment "prd".</param>
    [Theory]
    [InlineData($$"""{"version":"{{Version}}","url":"this version"},{"environment":"prd","url":"this environment"}""", "this version")]
    // The version can also be a number.
    [InlineData($$"""{"version":{{Version}},"url":"this version"},{"environment":"prd","url":"this environment"}""", "this version")]
    [InlineData($$"""{"version":"{{Version}}","url":"first match"},{"version":"{{Version}}","url":"last match"}""", "last match")]
    [InlineData("""{"environment":"dev","url":"other environment"},{"environment":"prd","url":"this environment"}""", "this environment")]
    public void Server_is_selected_by_version_then_by_environment(string servers, string expectedUrl)
    {
        int code = Download($$"""{"servers":[{{servers}}],"service":"ok"}""");

        Assert.Equal(AppErrorCode.SUCCESS, code);
        Assert.Equal(expectedUrl, Web.GetBaseUrl());
    }

    [Theory]
    // No entry matches this game, so it uses the first one.
    [InlineData("""{"servers":[{"url":"first"},{"url":"second"}],"service":"closed"}""", "first")]
    [InlineData("""{"service":"closed"}""", "")]
    public void Closed_service_is_reported_as_maintenance(string document, string expectedUrl)
    {
        int code = Download(document);

        Assert.Equal(AppErrorCode.MAINTENANCE, code);
        Assert.Equal(expectedUrl, Web.GetBaseUrl());
    }

    [Theory]
    [InlineData($$"""{"servers":[{"version":"{{Version}}"}]}""")]
    [InlineData("""{"servers":[17]}""")]
    [InlineData("""{"service":"ok"}""")]
    [InlineData("""{"servers": """)]
    [InlineData("")]
    [InlineData("<html>")]
    public void Configuration_without_a_server_url_is_an_error(string document)
    {
        int code = Download(document);

        Assert.Equal(AppErrorCode.FATAL_ERROR, code);
        Assert.Equal(Settings.Host, Web.GetBaseUrl());
    }

    [Fact]
    public void Other_urls_are_optional()
    {
        Download("""{"servers":[{"url":"game","scenarioUrl":"scenario"}]}""");

        Assert.Equal("scenario", Web.GetScenarioBaseUrl());
        Assert.Equal("", Web.GetWebBaseUrl());
    }

    [Fact]
    public void Invalid_configuration_keeps_the_previous_one()
    {
        Download("""{"servers":[{"url":"game"}],"message":"hello"}""");

        int code = Download("{oops");

        Assert.Equal(AppErrorCode.FATAL_ERROR, code);
        Assert.Equal("game", Web.GetBaseUrl());
        Assert.Equal("hello", Web.GetBootMessage());
    }

    /// <summary>The time keeps proxies from returning an old configuration. By convention, a 1 precedes it.</summary>
    [Fact]
    public void Requested_url_contains_the_current_time()
    {
        long time = new DateTimeOffset(device.Host.UtcNow).ToUnixTimeSeconds();

        Download();

        Assert.Equal($"/web/config/config_android.json?t=1{time}", Assert.Single(requestedPaths));
    }

    [Fact]
    public void Download_is_tried_three_times()
    {
        httpStatus = 503;

        int code = Download();

        Assert.Equal(AppErrorCode.FATAL_ERROR, code);
        Assert.Equal(3, requestedPaths.Count);
    }

    [Fact]
    public void Nothing_is_requested_without_a_network()
    {
        Device.IsOnline = false;

        int code = Download();

        Assert.Equal(AppErrorCode.NETWORK_NOT_REACHABLE_ERROR, code);
        Assert.Empty(requestedPaths);
    }

    /// <summary>
    /// Makes the game download this configuration. Returns the error code and checks that the callback is called exactly
    /// once.
    /// </summary>
    int Download(string document = "")
    {
        response = document;
        var codes = new List<int>();
        Web.DownloadBaseUrl(codes.Add);
        device.Host.RunUntil(() => codes.Count > 0);
        return Assert.Single(codes);
    }
}

using kxpackage;
using vosk;

namespace Velmira.Tests.Protocol;

/// <summary>Tests the configuration document, which the game downloads first to find its server.</summary>
public sealed class ConfigurationTests : IDisposable
{
    /// <summary>The entry in the server list for this version of the game.</summary>
    const string Version = Define.requestConfigVersion_iOS;

    readonly TestDevice device = new();

    public void Dispose() => device.Dispose();

    [Theory]
    [InlineData($$"""{"servers":[{"environment":"prd","url":"a"},{"version":{{Version}},"url":"b"},{"version":"{{Version}}","url":"last match"}]}""", "last match")]
    [InlineData("""{"servers":[{"environment":"dev","url":"a"},{"environment":"prd","url":"production"}],"service":"ok"}""", "production")]
    public void Server_is_selected_by_version_then_by_environment(string document, string expectedUrl)
    {
        using var server = new TestWebServer(_ => (200, document));
        Assert.Equal([AppErrorCode.SUCCESS], Download(server.Address));
        Assert.Equal(expectedUrl, Web.GetBaseUrl());
        Assert.Equal("", Web.GetWebBaseUrl());
    }

    [Theory]
    [InlineData("""{"servers":[{"url":"first"},{"url":"second"}],"service":"closed"}""", "first")]
    [InlineData("""{"service":"closed"}""", "")]
    public void Closed_service_is_reported_as_maintenance(string document, string expectedUrl)
    {
        using var server = new TestWebServer(_ => (200, document));
        Assert.Equal([AppErrorCode.MAINTENANCE], Download(server.Address));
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
        using var server = new TestWebServer(_ => (200, document));
        Assert.Equal([AppErrorCode.FATAL_ERROR], Download(server.Address));
        Assert.Equal(server.Address, Web.GetBaseUrl());
    }

    [Fact]
    public void Invalid_configuration_keeps_the_previous_one()
    {
        string document = $$"""{"servers":[{"version":"{{Version}}","url":"game","scenarioUrl":"scenario"}],"message":"hello"}""";
        using var server = new TestWebServer(_ => (200, document));
        Download(server.Address);

        document = "{oops";
        Assert.Equal([AppErrorCode.FATAL_ERROR], Download(server.Address));
        Assert.Equal("game", Web.GetBaseUrl());
        Assert.Equal("scenario", Web.GetScenarioBaseUrl());
        Assert.Equal("hello", Web.GetBootMessage());
    }

    /// <summary>The time in the URL keeps proxies from returning an old configuration.</summary>
    [Fact]
    public void Requested_url_contains_the_current_time()
    {
        string? requestedPath = null;
        using var server = new TestWebServer(request =>
        {
            requestedPath = request.Url!.PathAndQuery;
            return (200, "");
        });
        Download(server.Address);
        Assert.Equal($"/web/config/config_android.json?t=1{DateTimeHelper.JstRealDate().GetUnixtime()}", requestedPath);
    }

    [Fact]
    public void Download_is_tried_three_times_but_not_without_a_network()
    {
        int requestCount = 0;
        using var server = new TestWebServer(_ =>
        {
            requestCount++;
            return (503, "");
        });
        Assert.Equal([AppErrorCode.FATAL_ERROR], Download(server.Address));
        Assert.Equal(3, requestCount);

        Device.IsOnline = false;
        Assert.Equal([AppErrorCode.NETWORK_NOT_REACHABLE_ERROR], Download(server.Address));
        Assert.Equal(3, requestCount);
    }

    /// <summary>Downloads the configuration. Returns the error codes passed to the callback.</summary>
    List<int> Download(string host)
    {
        Settings.Host = host;
        var codes = new List<int>();
        Web.DownloadBaseUrl(codes.Add);
        device.Host.RunUntil(() => codes.Count > 0);
        return codes;
    }
}

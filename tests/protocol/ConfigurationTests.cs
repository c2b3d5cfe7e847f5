using vosk;

namespace Velmira.Tests.Protocol;

public sealed class ConfigurationTests : IDisposable
{
    readonly TestDevice device = new();

    public void Dispose() => device.Dispose();

    [Theory]
    [InlineData("""{"servers":[{"environment":"prd","url":"a"},{"version":1000045,"url":"b"},{"version":"1000045","url":"c"}]}""", 0, "c")]
    [InlineData("""{"servers":[{"environment":"dev","url":"a"},{"environment":"prd","url":"b"}],"service":"ok"}""", 0, "b")]
    [InlineData("""{"servers":[{"url":"a"},{"url":"b"}],"service":"closed"}""", 9000, "a")]
    [InlineData("""{"service":"closed"}""", 9000, "")]
    [InlineData("""{"servers":[{"version":"1000045"}]}""", 1000, null)]
    [InlineData("""{"servers":[17]}""", 1000, null)]
    [InlineData("""{"service":"ok"}""", 1000, null)]
    [InlineData("""{"servers": """, 1000, null)]
    [InlineData("", 1000, null)]
    [InlineData("<html>", 1000, null)]
    public void Configuration_selects_the_server(string document, int code, string? url)
    {
        using var server = new TestWebServer(_ => (200, document));
        Assert.Equal([code], Download(server.Address));
        Assert.Equal(url ?? server.Address, Web.GetBaseUrl());
        Assert.Equal("", Web.GetWebBaseUrl());
    }

    [Fact]
    public void Invalid_configuration_keeps_the_previous_one()
    {
        string document = """{"servers":[{"version":"1000045","url":"a","scenarioUrl":"s"}],"message":"hello"}""";
        string? requestedPath = null;
        using var server = new TestWebServer(request =>
        {
            requestedPath = request.Url!.PathAndQuery;
            return (200, document);
        });
        Download(server.Address);
        Assert.Equal("/web/config/config_android.json?t=11775012400", requestedPath);
        document = "{oops";
        Assert.Equal([1000], Download(server.Address));
        Assert.Equal(("a", "s", "hello"), (Web.GetBaseUrl(), Web.GetScenarioBaseUrl(), Web.GetBootMessage()));
    }

    [Fact]
    public void Download_fails_after_three_attempts_or_without_a_network()
    {
        int requestCount = 0;
        using var server = new TestWebServer(_ =>
        {
            requestCount++;
            return (503, "");
        });
        Assert.Equal([1000], Download(server.Address));
        Assert.Equal(3, requestCount);
        Device.IsOnline = false;
        Assert.Equal([9001], Download(server.Address));
        Assert.Equal(3, requestCount);
    }

    List<int> Download(string host)
    {
        Settings.Host = host;
        var codes = new List<int>();
        Web.DownloadBaseUrl(codes.Add);
        device.Host.RunUntil(() => codes.Count > 0);
        return codes;
    }
}

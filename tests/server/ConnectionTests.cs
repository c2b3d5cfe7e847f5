using System.Diagnostics;
using System.Net.Sockets;
using System.Text;

namespace Velmira.Tests;

/// <summary>Tests the server with connections from other programs and with requests that never end.</summary>
public sealed class ConnectionTests : ServerTests
{
    const string Password = "himitsu";

    /// <summary>Maximum number of connections that haven't sent the password.</summary>
    const int MaxUntrustedConnections = 100;

    /// <summary>Prevents websites from using their own domain to send requests to this machine.</summary>
    [Theory]
    [InlineData("127.0.0.1", "200")]
    [InlineData("localhost", "200")]
    [InlineData("theatre.example", "421")]
    public void Only_local_host_names_are_accepted(string hostName, string status) =>
        Assert.StartsWith("HTTP/1.1 " + status, GetStatusLine(server, hostName));

    [Fact]
    public void Unfinished_request_does_not_keep_the_server_running()
    {
        using TcpClient connection = Connect(server);
        // The body is shorter than its announced length, so the server waits for the rest.
        connection.GetStream().Write("POST /user/home HTTP/1.1\r\nHost: localhost\r\nContent-Type: application/json\r\nContent-Length: 100\r\n\r\n{"u8);
        WaitForServer();

        var stopwatch = Stopwatch.StartNew();
        server.Stop();

        // Without its own limit, the server would wait for 30 seconds.
        Assert.InRange(stopwatch.Elapsed, TimeSpan.Zero, TimeSpan.FromSeconds(20));
    }

    [Fact]
    public void Oldest_connections_without_the_password_are_closed_if_there_are_too_many()
    {
        const int ExcessConnections = 20;
        using var protectedServer = new TestServer(password: Password);

        List<TcpClient> connections = Connect(protectedServer, MaxUntrustedConnections + ExcessConnections);

        bool areClosed = SpinWait.SpinUntil(() => connections.Count(IsClosed) == ExcessConnections, TimeSpan.FromMinutes(1));
        Assert.True(areClosed, $"{connections.Count(IsClosed)} connections are closed instead of {ExcessConnections}.");
        // The newest connection isn't closed.
        Assert.StartsWith("HTTP/1.1 200", GetStatusLine(protectedServer, "localhost"));
        connections.ForEach(static connection => connection.Dispose());

        // The server sends nothing before a request, so only a closed connection is readable.
        static bool IsClosed(TcpClient connection) => connection.Client.Poll(0, SelectMode.SelectRead);
    }

    [Theory]
    // The game's connection has sent the password, so it doesn't count toward the limit.
    [InlineData(Password)]
    // A server without a password has a much higher limit.
    [InlineData(null)]
    public void Game_stays_connected_despite_many_other_connections(string? serverPassword)
    {
        using var gameServer = new TestServer(password: serverPassword);
        using TcpClient game = Connect(gameServer);
        var responses = new StreamReader(game.GetStream());
        game.GetStream().Write(Encoding.ASCII.GetBytes($"GET /actualtime.cgi HTTP/1.1\r\nHost: localhost\r\nAuthorization: Bearer {Password}\r\n\r\n"));
        // Skip the first status line, so that the one below belongs to the second response.
        Assert.NotNull(responses.ReadLine());

        List<TcpClient> connections = Connect(gameServer, 2 * MaxUntrustedConnections);
        WaitForServer();

        game.GetStream().Write("GET /actualtime.cgi HTTP/1.1\r\nHost: localhost\r\nConnection: close\r\n\r\n"u8);
        Assert.Contains("HTTP/1.1 200", responses.ReadToEnd());
        connections.ForEach(static connection => connection.Dispose());
    }

    /// <summary>Gives the server time to handle new connections and data.</summary>
    static void WaitForServer() => Thread.Sleep(200);

    /// <summary>Sends a request and returns the first line of the response.</summary>
    static string? GetStatusLine(TestServer server, string hostName)
    {
        using TcpClient connection = Connect(server);
        connection.GetStream().Write(Encoding.ASCII.GetBytes($"GET /web/config/config_android.json HTTP/1.1\r\nHost: {hostName}\r\n\r\n"));
        return new StreamReader(connection.GetStream()).ReadLine();
    }

    static TcpClient Connect(TestServer server) => new("127.0.0.1", new Uri(server.Address).Port);

    static List<TcpClient> Connect(TestServer server, int count) => [.. Enumerable.Range(0, count).Select(_ => Connect(server))];
}

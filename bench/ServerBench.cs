/*
 * Starts a game server on an empty temporary folder, logs in through a Session, and then times two
 * kinds of requests. Requests are sent one after another, so the rates are those of a single
 * client, and they include its own work for hashing and JSON. The login has to come first, because
 * it supplies the session ID for what follows.
 */
using System.Diagnostics;
using net;
using Velmira.Server;

namespace Velmira.Bench;

/// <summary>
/// Measures how long the game server takes to start, and how fast it handles read and write requests.
/// </summary>
static class ServerBench
{
    const int RequestCount = 3000;

    public static void Run()
    {
        string folder = Directory.CreateTempSubdirectory("velmira-bench-").FullName;
        try
        {
            // Goes up three levels from the program's folder, so it depends on the depth of the
            // build output.
            string content = Path.Combine(AppContext.BaseDirectory, "../../../content");

            long startTime = Stopwatch.GetTimestamp();
            using GameServer server = GameServer.Start(new ServerSettings { DataFolder = folder, ContentFolder = content });
            Program.Print("server.start", Stopwatch.GetElapsedTime(startTime).TotalMilliseconds, "ms");

            using var http = new HttpClient();
            var session = new Session(http, server.BaseAddress);
            session.LogIn();
            // The clock still runs from before the server start, so this value includes
            // server.start.
            Program.Print("server.first_login", Stopwatch.GetElapsedTime(startTime).TotalMilliseconds, "ms");

            Measure("user/home", () => session.Post<ResponseUserHome>(new RequestUserHome()));

            // Each request changes the name of a team, so that the server has to save the player.
            List<TeamInfo> teams = session.Post<ResponseUserProfile>(new RequestUserProfile()).teams;
            Measure("card/modify_team", () =>
            {
                // The same list is changed and sent again, so the name alternates between two
                // values and differs from the previous request each time.
                teams[0].name = teams[0].name == "A" ? "B" : "A";
                session.Post<ResponseCardModifyTeam>(new RequestCardModifyTeam { mainTeamId = 1, teams = teams });
            });
        }
        finally
        {
            // The server is declared inside the try block, so it is already disposed when its
            // folder is deleted.
            Directory.Delete(folder, recursive: true);
        }
    }

    static void Measure(string path, Action request)
    {
        const int WarmUpRequests = RequestCount / 10;
        for (int i = 0; i < WarmUpRequests; i++)
            request();

        var times = new double[RequestCount];
        for (int i = 0; i < RequestCount; i++)
        {
            long startTime = Stopwatch.GetTimestamp();
            request();
            times[i] = Stopwatch.GetElapsedTime(startTime).TotalMilliseconds;
        }

        Array.Sort(times);
        // The times are in milliseconds: 3,000 requests in 1,500 ms give 2,000 requests per
        // second.
        Program.Print($"{path}.rate", RequestCount / times.Sum() * 1000, "requests/s");
        // With 3,000 sorted times this is index 2970, which leaves 29 requests that took at least
        // as long.
        Program.Print($"{path}.p99", times[RequestCount * 99 / 100], "ms");
    }
}

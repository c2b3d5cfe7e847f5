using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net;
using static Velmira.kx_NetworkUserData;

namespace Velmira.Tests.Framework;

/// <summary>A game that a test controls in a separate process. It prints its state whenever the state changes.</summary>
sealed class RoomPlayer : IDisposable
{
    readonly Process process;
    readonly ConcurrentQueue<string> output = new();
    volatile string lastState = "";

    public RoomPlayer(int listPort, bool badNetwork)
    {
        process = Process.Start(new ProcessStartInfo("dotnet", [typeof(RoomPlayer).Assembly.Location, "room", $"{listPort}", $"{badNetwork}"])
        {
            RedirectStandardInput = true, RedirectStandardOutput = true, RedirectStandardError = true,
        })!;
        process.OutputDataReceived += (_, line) => ReadOutput(line.Data);
        process.ErrorDataReceived += (_, line) => ReadOutput(line.Data);
        process.BeginOutputReadLine();
        process.BeginErrorReadLine();
    }

    /// <summary>Taps a button as soon as it appears.</summary>
    public void Tap(string button) => process.StandardInput.WriteLine(button);

    public void Sees(string state, int seconds = 60)
    {
        var clock = Stopwatch.StartNew();
        while (lastState != state && clock.Elapsed.TotalSeconds < seconds)
            Thread.Sleep(20);
        if (lastState != state)
            Assert.Fail($"Wanted: {state}\nSeen:\n{string.Join('\n', output)}");
    }

    /// <summary>Simulates a crash or a lost connection.</summary>
    public void Kill() => process.Kill();

    public void Dispose()
    {
        process.Kill();
        process.Dispose();
    }

    /// <summary>The main method of the separate process.</summary>
    public static int Run(string[] args)
    {
        var taps = new ConcurrentQueue<string>();
        Task.Run(() =>
        {
            while (Console.ReadLine() is { } line)
                taps.Enqueue(line);
            Environment.Exit(0);
        });
        using var host = new TestHost();
        RoomList.Address = new IPEndPoint(IPAddress.Loopback, int.Parse(args[1]));
        if (bool.Parse(args[2]))
            PeerNetwork.AddressOverride = BadNetwork.To;
        Scenes.Load(kx_NetworkLevelLoad.ENTRANCE_LEVEL);
        var clock = Stopwatch.StartNew();
        int loggedCount = 0;
        for (string last = ""; ;)
        {
            host.Frames();
            if (taps.TryPeek(out string? button) && SceneObject.Find(button) is { IsShown: true } target)
            {
                taps.TryDequeue(out _);
                host.Tap(target);
            }
            for (; loggedCount < host.LogLines.Count; loggedCount++)
                Console.Error.WriteLine("  " + host.LogLines[loggedCount]);
            string now = Describe();
            if (now != last)
                Console.WriteLine(last = now);
            double ahead = Clock.Real - clock.Elapsed.TotalSeconds;
            if (ahead > 0)
                Thread.Sleep(TimeSpan.FromSeconds(ahead));
        }
    }

    static string Describe()
    {
        if (kx_SyncBase.IsMigration())
            return "migration";
        string seats = string.Join(' ', m_room.seat_user.Where(static user => user >= 0));
        return $"{Scenes.Active} {PeerNetwork.Type} slot {m_mine.net.user} of {GetConnectedAmo()}, seats {seats}";
    }


    void ReadOutput(string? line)
    {
        if (line == null)
            return;
        output.Enqueue(line);
        if (!line.StartsWith(' '))
            lastState = line;
    }
}

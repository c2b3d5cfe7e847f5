using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net;
using static Velmira.kx_NetworkUserData;

namespace Velmira.Tests.Framework;

/// <summary>A game in a separate process, controlled by a test. It prints its state after each change.</summary>
sealed class RoomPlayer : IDisposable
{
    const int TimeoutSeconds = 60;

    readonly Process process;
    readonly ConcurrentQueue<string> output = new();
    volatile string lastState = "";

    public RoomPlayer(int listPort, bool hasBadNetwork)
    {
        process = Process.Start(new ProcessStartInfo("dotnet", [typeof(RoomPlayer).Assembly.Location, "room", $"{listPort}", $"{hasBadNetwork}"])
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

    /// <summary>Opens a room. The button for this is labeled "Stand up", but it has nothing to do with seats.</summary>
    public void OpenRoom() => Tap("Stand up");

    /// <summary>Refreshes the room list and joins the first room in it.</summary>
    public void JoinRoom()
    {
        Tap("Reflesh");
        Tap("Connect");
    }

    /// <summary>Waits until the game prints this state. See <see cref="DescribeState"/> for the format.</summary>
    public void WaitFor(string state)
    {
        var clock = Stopwatch.StartNew();
        while (lastState != state && clock.Elapsed.TotalSeconds < TimeoutSeconds)
            Thread.Sleep(20);
        if (lastState != state)
            Assert.Fail($"Expected: {state}\nOutput:\n{string.Join('\n', output)}");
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
        int listPort = int.Parse(args[1]);
        bool hasBadNetwork = bool.Parse(args[2]);
        var pendingTaps = new ConcurrentQueue<string>();
        Task.Run(() => ReadTapsUntilExit(pendingTaps));
        using var host = new TestHost();
        RoomList.Address = new IPEndPoint(IPAddress.Loopback, listPort);
        if (hasBadNetwork)
            PeerNetwork.AddressOverride = UnreliableNetwork.StartProxy;
        Scenes.Load(kx_NetworkLevelLoad.ENTRANCE_LEVEL);

        var clock = Stopwatch.StartNew();
        int printedLogLines = 0;
        string printedState = "";
        while (true)
        {
            host.RunFrames();
            TapNextButton(host, pendingTaps);
            for (; printedLogLines < host.LogLines.Count; printedLogLines++)
                Console.Error.WriteLine("  " + host.LogLines[printedLogLines]);
            string state = DescribeState();
            if (state != printedState)
                Console.WriteLine(state);
            printedState = state;

            // Run in real time, like the other games in the room.
            double secondsAhead = Clock.Real - clock.Elapsed.TotalSeconds;
            if (secondsAhead > 0)
                Thread.Sleep(TimeSpan.FromSeconds(secondsAhead));
        }
    }

    /// <summary>Reads the names of the buttons to tap from standard input. Exits when the test process ends.</summary>
    static void ReadTapsUntilExit(ConcurrentQueue<string> pendingTaps)
    {
        while (Console.ReadLine() is { } button)
            pendingTaps.Enqueue(button);
        Environment.Exit(0);
    }

    static void TapNextButton(TestHost host, ConcurrentQueue<string> pendingTaps)
    {
        if (!pendingTaps.TryPeek(out string? name) || SceneObject.Find(name) is not { IsShown: true } button)
            return;
        pendingTaps.TryDequeue(out _);
        host.Tap(button);
    }

    /// <summary>
    /// Returns the scene, the player's role and slot, the number of players, and the slots of all seated players.
    /// </summary>
    static string DescribeState()
    {
        if (kx_SyncBase.IsMigration())
            return "migration";
        var seatedSlots = m_room.seat_user.Where(static slot => slot >= 0).Select(static slot => $"{slot}").DefaultIfEmpty("none");
        return $"{Scenes.Active} {PeerNetwork.Type}, slot {m_mine.net.user}, {GetConnectedAmo()} players, seated: {string.Join(' ', seatedSlots)}";
    }

    /// <summary>Stores a line of output. Log lines are indented, and all others are states.</summary>
    void ReadOutput(string? line)
    {
        if (line == null)
            return;
        output.Enqueue(line);
        if (!line.StartsWith(' '))
            lastState = line;
    }
}

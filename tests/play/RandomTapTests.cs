using System.Numerics;
using net;
using Velmira.Server;
using Velmira.Tests.Startup;
using Velmira.Tests.Window;

namespace Velmira.Tests.Play;

/// <summary>
/// Plays the game with random taps: twice in a row, during fades, between two screens, in the middle of a stage, and
/// while responses are slow or lost. The game is also left open overnight and restarted at random. Set
/// VELMIRA_SEED to another number for a different sequence of actions.
/// </summary>
public sealed class RandomTapTests : ExistingPlayerTests
{
    const int ScreenCount = 100;

    /// <summary>Maximum number of frames in a row with nothing to tap. No song lasts that long.</summary>
    const int MaxIdleFrames = 60 * 180;

    /// <summary>Maximum number of black frames in a row.</summary>
    const int MaxBlackFrames = 60 * 20;

    /// <summary>Number of taps on one screen after which the test only taps buttons that close it.</summary>
    const int TapsBeforeLeaving = 60;

    static readonly string[] ExitButtons =
        ["Back", "BackButton", "ButtonBack", "GeneralClose", "Close", "Cancel", "No", "Ok", "Retry", "Home", "Skip", "SkipButton", "Next"];

    /// <summary>
    /// Buttons that lead from the home screen to a goal: play a stage, lock a card, draw cards or collect presents.
    /// Later steps have priority, so each plan starts with its last step.
    /// </summary>
    static readonly string[][] PreferredButtons =
    [
        ["ButtonClose", "StartButton", "shade", "NextButton", "Yes", "Ok", "ButtonSkip", "challenge", "button", "BannerBase", "Scenario"],
        ["ButtonLock", "ButtonUnlock", "b_cell_0_0_0_idx", "b_menu_3", "Team"],
        ["SkipObj", "ButtonDecision", "Eleven", "One", "Gacha"],
        ["MasseReceiveButton", "Ok", "Gift"],
    ];

    static readonly string[] TypedTexts = ["ゆめ", "1990", "himitsu", "🎀", "<b>", "\n"];

    readonly List<string> log = [];
    readonly Dictionary<string, int> tapCounts = [];
    Random random = new(0);
    string scene = "";

    /// <summary>Number of black frames in a row.</summary>
    int blackFrames;

    /// <summary>Number of frames since the last tap on an object.</summary>
    int idleFrames;

    TestHost Host => game.Host;

    static bool IsPlayingStage
    {
        get
        {
            if (Scenes.Active != "Game")
                return false;
            bool isPuzzle = SceneObject.Find<PazzleTime>() is { } time && time.IsBusy(fever_check: false, bomb_check: true);
            return isPuzzle || SceneObject.Find<RhythmPart>() is { ExecRhythm: true };
        }
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Random_play_never_gets_stuck_or_out_of_sync_with_the_server(int seed)
    {
        if (int.TryParse(Environment.GetEnvironmentVariable("VELMIRA_SEED"), out int offset))
            seed += offset;
        random = new Random(seed);
        game.Server.ChangeState(player, LostResponseTests.PreparePlayer);
        try
        {
            Open(game.Start);
            string[] plan = PreferredButtons[0];
            for (int screens = 0; screens < ScreenCount; screens++)
            {
                if (Scenes.Active == "Home")
                    plan = PreferredButtons[random.Next(PreferredButtons.Length)];
                LeaveScreen(plan);
            }

            GoHome();
            GameData.AssertMatchesServer(game.Server.GetState(player));
        }
        catch (Exception e)
        {
            throw new InvalidOperationException($"Seed {seed}, in \"{Scenes.Active}\": {e.Message}\n{string.Join('\n', log.TakeLast(25))}", e);
        }
    }

    /// <summary>Starts the game. The stages are played by an <see cref="AutoPlayer"/>.</summary>
    void Open(Action start)
    {
        log.Add("  open the game");
        start();
        new SceneObject("AutoPlayer").Add<AutoPlayer>();
        scene = Scenes.Active;
    }

    void SkipHours(int hours)
    {
        log.Add($"  put it aside for {hours} hours");
        game.Server.Clock.Now += TimeSpan.FromHours(hours);
        // The home screen requests its data again after five minutes.
        UserPrefs.Instance.WebAPIUserHomeCallAfterTime = (5 * 60) + 1;
    }

    void LeaveScreen(string[] plan)
    {
        string startScene = Scenes.Active;
        for (int taps = 0; Scenes.Active == startScene || NullScene.IsMoving; taps++)
        {
            Assert.True(taps < 40 * TapsBeforeLeaving, "The game got stuck.");
            ToggleNetworkErrors();
            DoRandomAction(taps > TapsBeforeLeaving ? ExitButtons : plan);
        }
    }

    /// <summary>Randomly starts and ends network errors and delays.</summary>
    void ToggleNetworkErrors()
    {
        if (game.Proxy.Fault != null)
        {
            if (random.Next(12) == 0)
                game.Proxy.Fault = null;
        }
        else if (random.Next(30) == 0)
        {
            game.Proxy.Fault = new NetworkFault(Path: "", ReachesServer: random.Next(2) == 0);
        }

        if (random.Next(Host.HoldResponses ? 4 : 25) == 0)
            Host.HoldResponses = !Host.HoldResponses;
    }

    void DoRandomAction(string[] plan)
    {
        Wait(random.Next(GetMaxPauseFrames()));
        // Of 1000 actions, 1 restarts the game, 3 leave it idle for hours, 76 drag and 20 type. The rest are taps.
        switch (random.Next(1000))
        {
            // Don't restart if nothing can be tapped, because that would hide the error.
            case 0 when idleFrames < MaxIdleFrames / 10:
                Open(() => game.Restart());
                return;
            case < 4:
                SkipHours(random.Next(1, 48));
                return;
            case < 80:
                Vector2 from = GetRandomPoint(), to = GetRandomPoint();
                log.Add($"  drag {from} {to}");
                Host.Drag(from, to, random.Next(2, 20));
                return;
            case < 100:
                Input.Enqueue(new InputEvent(InputKind.Text, Text: TypedTexts[random.Next(TypedTexts.Length)]));
                return;
        }

        // The title screen has few buttons. A tap anywhere starts the game.
        bool tapsAnywhere = random.Next(Scenes.Active == "Title" ? 2 : 4) == 0;
        SceneObject? target = tapsAnywhere ? null : ChooseTarget(plan);
        if (target is not null)
        {
            Tap(target);
            return;
        }

        Host.TapAt(GetRandomPoint());
        CheckProgress(frames: 2);
    }

    /// <summary>Returns the maximum number of frames before the next action.</summary>
    int GetMaxPauseFrames()
    {
        if (IsPlayingStage)
            return 1200;
        return random.Next(4) == 0 ? 90 : 12;
    }

    void Tap(SceneObject target)
    {
        idleFrames = 0;
        tapCounts[target.Path] = tapCounts.GetValueOrDefault(target.Path) + 1;
        int tapCount = random.Next(5) == 0 ? 2 : 1;
        log.Add($"  tap {target.Path}{(tapCount == 2 ? " twice" : "")}");
        if (TouchMap.FindTouchPoint(target, out _) is { } point)
            for (int i = 0; i < tapCount; i++)
                Host.TapAt(point);
    }

    Vector2 GetRandomPoint() => new(random.Next((int)Screen.Width), random.Next((int)Screen.Height));

    /// <summary>Picks an object to tap: a random one, the least tapped one, or the next one in the plan.</summary>
    SceneObject? ChooseTarget(string[] plan)
    {
        DrawList.Refresh();
        SceneObject[] targets = [.. DrawList.Colliders.ToArray().Select(static collider => collider.Component.Self)
            .Where(static target => target.Get<Button>() != null || target.Get<TextInput>() != null)];
        random.Shuffle(targets);
        IEnumerable<SceneObject> sortedTargets = random.Next(4) switch
        {
            0 => targets,
            1 => targets.OrderBy(target => tapCounts.GetValueOrDefault(target.Path)),
            // Buttons that aren't in the plan come last, because their index of -1 becomes the highest uint.
            _ => targets.OrderBy(target => (uint)Array.IndexOf(plan, target.Name)),
        };
        return sortedTargets.FirstOrDefault(static target => TouchMap.FindTouchPoint(target, out _) != null);
    }

    void Wait(int frames)
    {
        for (int i = 0; i < frames; i++)
        {
            Host.RunFrames();
            CheckProgress(frames: 1);
        }
    }

    /// <summary>Fails if the game is stuck. Called after each action with the number of frames that it took.</summary>
    void CheckProgress(int frames)
    {
        if (scene == "CoLogo")
            Assert.True(Scenes.Active is "CoLogo" or "BundleLoading" or "Title" or "UserPolicy", $"The logos are followed by {Scenes.Active}, not the title.");
        if (scene != Scenes.Active)
        {
            scene = Scenes.Active;
            log.Add(scene);
        }

        // Tap() resets this number.
        idleFrames += frames;

        var fade = kx_uo.GetFade();
        bool isBlack = fade != null && fade.Get<Sprite>() is { Enabled: true, Alpha: 1 };
        blackFrames = isBlack ? blackFrames + frames : 0;
        Assert.True(blackFrames < MaxBlackFrames, "The screen stays black.");
        Assert.True(idleFrames < MaxIdleFrames, "Nothing can be tapped.");
    }

    void GoHome()
    {
        game.Proxy.Fault = null;
        Host.HoldResponses = false;
        for (int taps = 0, quietFrames = 0; quietFrames < 120; quietFrames++)
        {
            if (Scenes.Active != "Home" || NullScene.IsMoving || kx_uo.IsFade() || CommonDialog.Instance.IsOpen())
            {
                Assert.True(taps++ < 3000, "The game did not get back to the home screen.");
                DoRandomAction(ExitButtons);
                quietFrames = 0;
            }

            Wait(1);
        }
    }
}

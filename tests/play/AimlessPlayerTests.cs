using System.Numerics;
using net;
using Velmira.Server;
using Velmira.Tests.Startup;
using Velmira.Tests.Window;

namespace Velmira.Tests.Play;

/// <summary>
/// Somebody taps whatever comes under the finger: twice, during fades, between two screens, in the middle of a stage, while
/// answers are slow or lost. The game is left open over night, and closed anywhere. VELMIRA_SEED=7 plays another way through
/// it.
/// </summary>
public sealed class AimlessPlayerTests : KnownPlayerTests
{
    const int Screens = 100;

    /// <summary>Frames without anything to tap: a stage has its song, but nothing lasts three minutes.</summary>
    const int LongestWait = 60 * 180;

    /// <summary>Frames of black: the slowest start is shorter.</summary>
    const int LongestDark = 60 * 20;

    /// <summary>Taps after which a player who wants to leave a screen looks for the way out.</summary>
    const int Patience = 60;

    static readonly string[] waysOut =
        ["Back", "BackButton", "ButtonBack", "GeneralClose", "Close", "Cancel", "No", "Ok", "Retry", "Home", "Skip", "SkipButton", "Next"];

    /// <summary>What a player may have in mind at home, the last step first: a stage, a card to lock, a draw, the presents.</summary>
    static readonly string[][] plans =
    [
        ["ButtonClose", "StartButton", "shade", "NextButton", "Yes", "Ok", "ButtonSkip", "challenge", "button", "BannerBase", "Scenario"],
        ["ButtonLock", "ButtonUnlock", "b_cell_0_0_0_idx", "b_menu_3", "Team"],
        ["SkipObj", "ButtonDecision", "Eleven", "One", "Gacha"],
        ["MasseReceiveButton", "Ok", "Gift"],
    ];

    static readonly string[] words = ["ゆめ", "1990", "himitsu", "🎀", "<b>", "\n"];

    readonly List<string> steps = [];
    readonly Dictionary<string, int> tapped = [];
    Random chance = new(0);
    string scene = "";
    int dark, idle;

    TestHost Host => world.Host;

    static bool IsInPlay => Scenes.Active == "Game"
        && (SceneObject.Find<PazzleTime>() is { } time && time.IsBusy(false, true) || SceneObject.Find<RhythmPart>() is { ExecRhythm: true });

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Whatever_is_tapped_the_game_goes_on_and_agrees_with_its_server(int seed)
    {
        seed = int.TryParse(Environment.GetEnvironmentVariable("VELMIRA_SEED"), out int asked) ? asked + seed : seed;
        chance = new Random(seed);
        world.Server.Change(player, LostAnswerTests.Equip);
        try
        {
            Open(world.Start);
            string[] plan = plans[0];
            for (int screens = 0; screens < Screens; screens++)
            {
                if (Scenes.Active == "Home")
                    plan = plans[chance.Next(plans.Length)];
                LeaveScreen(plan);
            }
            GoHome();
            AssertAgrees(world.Server.GetState(player));
        }
        catch (Exception e)
        {
            throw new InvalidOperationException($"Seed {seed}, in \"{Scenes.Active}\": {e.Message}\n{string.Join('\n', steps.TakeLast(25))}", e);
        }
    }

    /// <summary>Somebody else plays the stages.</summary>
    void Open(Action start)
    {
        steps.Add("  open the game");
        start();
        new SceneObject("Finger").Add<StageFinger>();
        scene = Scenes.Active;
    }

    void PutAside(int hours)
    {
        steps.Add($"  put it aside for {hours} hours");
        world.Server.Clock.Now += TimeSpan.FromHours(hours);
        UserPrefs.Instance.WebAPIUserHomeCallAfterTime = 301;
    }

    void LeaveScreen(string[] plan)
    {
        string here = Scenes.Active;
        for (int taps = 0; Scenes.Active == here || NullScene.IsMoving; taps++)
        {
            Assert.True(taps < 40 * Patience, "There is no way out.");
            MeetTrouble();
            Act(taps > Patience ? waysOut : plan);
        }
    }

    /// <summary>Now and then requests or their answers are lost for a while, or answers take their time.</summary>
    void MeetTrouble()
    {
        if (chance.Next(world.Wire.Fault == null ? 30 : 12) == 0)
            world.Wire.Fault = world.Wire.Fault == null ? new NetworkFault("", Arrives: chance.Next(2) == 0) : null;
        if (chance.Next(Host.HoldAnswers ? 4 : 25) == 0)
            Host.HoldAnswers = !Host.HoldAnswers;
    }

    void Act(string[] plan)
    {
        Wait(chance.Next(IsInPlay ? 1200 : chance.Next(4) == 0 ? 90 : 12));
        switch (chance.Next(1000))
        {
            // Who is stuck must not get away so.
            case 0 when idle < LongestWait / 10:
                Open(() => world.Restart());
                return;
            case < 4:
                PutAside(chance.Next(1, 48));
                return;
            case < 80:
                Vector2 from = AnyPlace(), to = AnyPlace();
                steps.Add($"  drag {from} {to}");
                Host.Drag(from, to, chance.Next(2, 20));
                return;
            case < 100:
                Input.Feed(new InputEvent(InputKind.Text, Text: words[chance.Next(words.Length)]));
                return;
        }
        if (chance.Next(Scenes.Active == "Title" ? 2 : 4) == 0 || Choose(plan) is not { } target)
        {
            Host.TapAt(AnyPlace());
            Watch(2);
            return;
        }
        idle = 0;
        tapped[target.Path] = tapped.GetValueOrDefault(target.Path) + 1;
        int times = chance.Next(5) == 0 ? 2 : 1;
        steps.Add($"  tap {target.Path}{(times == 2 ? " twice" : "")}");
        if (TouchMap.PlaceOn(target, out _) is { } place)
            for (int i = 0; i < times; i++)
                Host.TapAt(place);
    }

    Vector2 AnyPlace() => new(chance.Next((int)Screen.Width), chance.Next((int)Screen.Height));

    /// <summary>Something that a finger reaches and that does something: any, or the least known, or the next of the plan.</summary>
    SceneObject? Choose(string[] plan)
    {
        DrawList.Refresh();
        SceneObject[] all = [.. DrawList.Colliders.ToArray().Select(static collider => collider.Item.Self)
            .Where(static self => self.Get<Button>() != null || self.Get<TextInput>() != null)];
        chance.Shuffle(all);
        IEnumerable<SceneObject> order = chance.Next(4) switch
        {
            0 => all,
            1 => all.OrderBy(target => tapped.GetValueOrDefault(target.Path)),
            _ => all.OrderBy(target => (uint)Array.IndexOf(plan, target.Name)),
        };
        return order.FirstOrDefault(static target => TouchMap.PlaceOn(target, out _) != null);
    }

    void Wait(int frames)
    {
        for (int i = 0; i < frames; i++)
        {
            Host.Frames();
            Watch(1);
        }
    }

    void Watch(int frames)
    {
        Assert.True(scene != "CoLogo" || Scenes.Active is "CoLogo" or "BundleLoading" or "Title" or "UserPolicy", $"In place of the title comes {Scenes.Active}.");
        if (scene != Scenes.Active)
            steps.Add(scene = Scenes.Active);
        idle += frames;
        dark = kx_uo.GetFade() is { } fade && fade != null && fade.Get<Sprite>() is { Enabled: true, Alpha: 1 } ? dark + frames : 0;
        Assert.True(dark < LongestDark, "The screen stays black.");
        Assert.True(idle < LongestWait, "Nothing can be tapped.");
    }

    void GoHome()
    {
        world.Wire.Fault = null;
        Host.HoldAnswers = false;
        for (int taps = 0, calm = 0; calm < 120; calm++)
        {
            if (Scenes.Active != "Home" || NullScene.IsMoving || kx_uo.IsFade() || CommonDialog.Instance.IsOpen())
            {
                Assert.True(taps++ < 3000, "There is no way home.");
                Act(waysOut);
                calm = 0;
            }
            Wait(1);
        }
    }

    /// <summary>The game holds what the server holds.</summary>
    internal static void AssertAgrees(PlayerState there)
    {
        UserData here = UserPrefs.Instance.User;
        Assert.Equal(Money(there.Resource), Money(here.Resource));
        Assert.Equal(there.Items.Where(item => item.Value > 0).OrderBy(item => item.Key, StringComparer.Ordinal).Select(item => $"{item.Key} {item.Value}"),
            here.ItemInfo.Where(item => item.count > 0).OrderBy(item => item.itemId, StringComparer.Ordinal).Select(item => $"{item.itemId} {item.count}"));
        var cards = CharacterData.Instance;
        Assert.Equal(there.Cards.Select(card => (card.uid, card.cardId, card.exp)).Order(),
            Enumerable.Range(0, cards.GetCharaCount()).Select(i => cards.GetChara(i)!).Select(card => (card.Id, card.CardId, card.Exp)).Order());
        Assert.Equal(there.Teams.SelectMany(team => team.memberUids), cards.GetWebTeamList().SelectMany(team => team.memberUids));
        Assert.Equal(there.Stories.Select(Progress).Order(), here.StoryInfo.Select(Progress).Order());
        Assert.Equal(there.Galleries.Select(Panels).Concat(there.SoundCollections.Select(Panels)).Order(),
            here.GalleryInfo.Select(Panels).Concat(here.SoundCollectionInfo.Select(Panels)).Order());
        Assert.Equal((there.Profile.name, there.Profile.towerFloor, there.Profile.boxSize, there.Presents.Count),
            (here.Profile.name, here.Profile.towerFloor, here.Profile.boxSize, here.PresentCount));

        static string Progress(StoryInfo story) => $"{story.storyId} {story.state} {story.clearRank} {story.highLikePoint}";
        static string Panels(IPanels panels)
        {
            // Where the answer was lost, the game tells the server once more that they were seen.
            panels.Confirm();
            return $"{panels.Id} {panels.State} {string.Join("", panels.Panels)}";
        }
    }

    static (int, int, int, int, int) Money(ResourceInfo resource) =>
        (resource.ageageCoin, resource.freeJewel, resource.payJewel, resource.rank, resource.exp);
}

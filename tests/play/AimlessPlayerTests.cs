using System.Globalization;
using System.Numerics;
using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

/// <summary>
/// Somebody taps whatever comes under the finger: twice, during fades, between two screens, while answers are held or
/// lost. VELMIRA_SEED=7 plays another way through the game.
/// </summary>
public sealed class AimlessPlayerTests : IDisposable
{
    const int Screens = 200;

    /// <summary>Frames without anything to tap: a stage has its song, but nothing lasts three minutes.</summary>
    const int LongestWait = 60 * 180;

    /// <summary>Frames of black: the slowest start is shorter.</summary>
    const int LongestDark = 60 * 20;

    /// <summary>Taps after which a player who wants to leave a screen looks for the way out.</summary>
    const int Patience = 60;

    static readonly string[] waysOut =
        ["Back", "BackButton", "ButtonBack", "GeneralClose", "Close", "Cancel", "No", "Ok", "Retry", "Home", "Skip", "SkipButton", "Next"];

    readonly StartWorld world = new();
    readonly List<string> steps = [];
    TestClient player = null!;
    Random chance = new(0);
    int dark, idle;

    TestHost Host => world.Host;

    public void Dispose()
    {
        player.Dispose();
        world.Dispose();
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Whatever_is_tapped_the_game_goes_on_and_agrees_with_its_server(int seed)
    {
        seed = int.TryParse(Environment.GetEnvironmentVariable("VELMIRA_SEED"), CultureInfo.InvariantCulture, out int asked) ? asked + seed : seed;
        chance = new Random(seed);
        player = TestClient.Keeper(world.Server);
        StartWorld.Know(player);
        world.Start();
        try
        {
            int screens = 0, tapsHere = 0;
            while (screens < Screens)
            {
                string scene = Scenes.Active;
                MeetTrouble();
                Act(tapsHere++ > Patience);
                if (tapsHere > 40 * Patience)
                    Assert.Fail("There is no way out.");
                if (Scenes.Active == scene)
                    continue;
                steps.Add(Scenes.Active);
                screens++;
                tapsHere = 0;
            }
            GoHome();
            AssertAgrees(world.Server.StateOf(player));
        }
        catch (Exception e)
        {
            throw new InvalidOperationException($"Seed {seed}, in \"{Scenes.Active}\": {e.Message}\n{string.Join('\n', steps.TakeLast(25))}", e);
        }
    }

    /// <summary>Now and then a request or its answer is lost, or an answer takes its time.</summary>
    void MeetTrouble()
    {
        world.Wire.Trouble = chance.Next(40) == 0 ? new Trouble("", Arrives: chance.Next(2) == 0) : null;
        Host.HoldAnswers = chance.Next(20) == 0;
    }

    void Act(bool wantsOut)
    {
        Wait(chance.Next(4) == 0 ? chance.Next(90) : chance.Next(12));
        if (chance.Next(12) == 0)
        {
            Vector2 from = AnyPlace(), to = AnyPlace();
            steps.Add($"  drag {from} {to}");
            Host.Drag(from, to, chance.Next(2, 20));
            return;
        }
        if (Choose(wantsOut) is not { } target)
        {
            Host.TapAt(AnyPlace());
            Watch(2);
            return;
        }
        idle = 0;
        int times = chance.Next(5) == 0 ? 2 : 1;
        steps.Add($"  tap {target.Path}{(times == 2 ? " twice" : "")}");
        if (TouchMap.PlaceOn(target, out _) is { } place)
            for (int i = 0; i < times; i++)
                Host.TapAt(place);
    }

    Vector2 AnyPlace() => new(chance.Next((int)Screen.Width), chance.Next((int)Screen.Height));

    /// <summary>Something that a finger reaches and that does something.</summary>
    SceneObject? Choose(bool wantsOut)
    {
        List<SceneObject> buttons = FindButtons();
        List<SceneObject> out_ = buttons.FindAll(button => waysOut.Contains(button.Name));
        if (wantsOut && out_.Count > 0 && chance.Next(2) == 0)
            buttons = out_;
        return buttons.Count == 0 ? null : buttons[chance.Next(buttons.Count)];
    }

    /// <summary>All that a finger reaches.</summary>
    internal static List<SceneObject> FindButtons()
    {
        DrawList.Refresh();
        List<SceneObject> buttons = [];
        foreach (var layered in DrawList.Colliders)
            if (layered.Item.Self.Get<Button>() != null && TouchMap.PlaceOn(layered.Item.Self, out _) != null)
                buttons.Add(layered.Item.Self);
        return buttons;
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
        idle += frames;
        dark = kx_uo.GetFade() is { } fade && fade != null && fade.Get<Sprite>() is { Enabled: true, Alpha: 1 } ? dark + frames : 0;
        Assert.True(dark < LongestDark, "The screen stays black.");
        Assert.True(idle < LongestWait, "Nothing can be tapped.");
    }

    void GoHome()
    {
        world.Wire.Trouble = null;
        Host.HoldAnswers = false;
        for (int i = 0; Scenes.Active != "Home" || NullScene.IsMoving || kx_uo.IsFade() || CommonDialog.Instance.IsOpen(); i++)
        {
            Assert.True(i < 3000, "There is no way home.");
            Act(wantsOut: true);
        }
        Wait(120);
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
        static string Panels(IPanels panels) => $"{panels.Id} {panels.State} {string.Join("", panels.Panels)}";
    }

    static (int, int, int, int, int) Money(ResourceInfo resource) =>
        (resource.ageageCoin, resource.freeJewel, resource.payJewel, resource.rank, resource.exp);
}

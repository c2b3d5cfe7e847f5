using Velmira.Tests.Startup;
using static Velmira.Tests.Cards.CardWorld;

namespace Velmira.Tests.Cards;

/// <summary>The team editor and the card list send changes to the server only when the player leaves.</summary>
public sealed class CardSavingTests : IDisposable
{
    readonly string previousHost = Settings.Host;
    readonly CardWorld world = new();
    readonly List<string> requestedPaths = [];
    readonly TestWebServer server;

    public CardSavingTests()
    {
        server = new TestWebServer(request =>
        {
            requestedPaths.Add(request.Url!.AbsolutePath);
            return (200, """{"statusCode":0}""");
        });
        Settings.Host = server.Address;
        SetCards([Aya, Beni], teams: [[Aya], [Beni]]);
    }

    public void Dispose()
    {
        Settings.Host = previousHost;
        world.Dispose();
        server.Dispose();
    }

    [Theory]
    [InlineData("ButtonBack", "CharaMenu")]
    [InlineData("Buttons/Shop", "Shop")]
    public void Leaving_the_team_editor_saves_all_teams_once(string button, string nextScreen)
    {
        Open("CharaTeam");
        Store.ChangeTeamChara(team: 0, chara_slot: 1, GetCard(Beni).ListNum);
        // The change must be saved even if the editor now shows another team.
        world.Host.Tap("ButtonRight");
        world.Host.Tap("ButtonRight");

        LeaveAndAssertSavedOnce(button, nextScreen);
    }

    [Theory]
    [InlineData("ButtonBack", "CharaMenu")]
    [InlineData("Buttons/Shop", "Shop")]
    public void Leaving_the_card_list_saves_changed_locks_once(string button, string nextScreen)
    {
        Open("CharaList");
        // This list contains the cards that the player has locked or unlocked.
        SceneObject.Find<SceneCharaList>().Status.ListFavorite.Add(GetCard(Aya));

        LeaveAndAssertSavedOnce(button, nextScreen);
    }

    [Theory]
    [InlineData("CharaTeam")]
    [InlineData("CharaList")]
    public void Leaving_without_changes_sends_nothing(string screen)
    {
        Open(screen);

        world.Host.Tap("ButtonBack");
        world.Host.RunUntil(() => Scenes.Active == "CharaMenu");

        Assert.Empty(requestedPaths);
    }

    /// <param name="button">Opens the next screen.</param>
    void LeaveAndAssertSavedOnce(string button, string nextScreen)
    {
        world.Host.Tap(button);
        world.Host.RunUntil(() => !CommonLoading.Instance.DataCommunication.Active);
        Assert.False(StartupGame.CanTap("ButtonBack"), "Another tap during the fade-out would save the changes again.");

        world.Host.RunUntil(() => Scenes.Active == nextScreen);
        Assert.Single(requestedPaths);
    }

    /// <summary>Opens a screen from the idol menu, so that the back button returns there.</summary>
    void Open(string screen)
    {
        world.LoadSharedObjects();
        var sceneManager = SceneObject.Find<kx_SceneManager>();
        sceneManager.LoadSceneRoot("CharaMenu");
        WaitForFade();
        sceneManager.LoadSceneNextAdd(screen);
        WaitForFade();
        Assert.Equal(screen, Scenes.Active);

        void WaitForFade() => world.Host.RunFrames(90);
    }
}

namespace Velmira.Tests.Cards;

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
        CardWorld.SetCards(["crd_01_0001", "crd_01_0002"], [1], [2]);
    }

    public void Dispose()
    {
        Settings.Host = previousHost;
        world.Dispose();
        server.Dispose();
    }

    [Theory]
    [InlineData("CharaTeam", "ButtonBack", "CharaMenu")]
    [InlineData("CharaTeam", "Buttons/Shop", "Shop")]
    [InlineData("CharaList", "ButtonBack", "CharaMenu")]
    [InlineData("CharaList", "Buttons/Shop", "Shop")]
    public void Leaving_sends_changes_once_and_disables_input(string screen, string button, string nextScreen)
    {
        Open(screen);
        if (screen == "CharaTeam")
        {
            // Change a team, then switch to other teams. The change should be saved anyway.
            CardWorld.Store.ChangeTeamChara(0, 1, 1);
            world.Host.Tap("ButtonRight");
            world.Host.Tap("ButtonRight");
        }
        else
        {
            SceneObject.Find<SceneCharaList>().Status.ListFavorite.Add(CardWorld.Store.GetChara(0)!);
        }

        world.Host.Tap(button);
        world.Host.RunUntil(() => !CommonLoading.Instance.DataCommunication.Active);
        // The button can't be tapped anymore, so this throws.
        Assert.Throws<InvalidOperationException>(() => world.Host.Tap("ButtonBack"));
        world.Host.RunFrames(150);
        Assert.Equal(nextScreen, Scenes.Active);
        Assert.Single(requestedPaths);
    }

    [Theory]
    [InlineData("CharaTeam")]
    [InlineData("CharaList")]
    public void Leaving_without_changes_sends_nothing(string screen)
    {
        Open(screen);
        world.Host.Tap("ButtonBack");
        world.Host.RunFrames(150);
        Assert.Equal("CharaMenu", Scenes.Active);
        Assert.Empty(requestedPaths);
    }

    void Open(string screen)
    {
        Scenes.Load("TestSystem");
        world.Host.RunFrames(2);
        var sceneManager = SceneObject.Find<kx_SceneManager>();
        sceneManager.LoadSceneRoot("CharaMenu");
        world.Host.RunFrames(90);
        sceneManager.LoadSceneNextAdd(screen);
        world.Host.RunFrames(90);
    }
}

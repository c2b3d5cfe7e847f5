using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Cards;

/// <summary>Plays the card screens by touch input, connected to the game's own server.</summary>
sealed class CardGame : IDisposable
{
    readonly StartupGame world = new();
    readonly TestClient player;

    /// <param name="cards">The player's cards in addition to the starter team: "id level" or "id level locked".</param>
    public CardGame(params string[] cards)
    {
        player = TestClient.CreatePlayerAfterTutorial(world.Server);
        world.Server.ChangeState(player, state =>
        {
            foreach (string[] card in cards.Select(card => card.Split(' ')))
                state.Cards.Add(new CardInfo
                {
                    uid = ++state.LastCardUid, cardId = card[0], level = int.Parse(card[1]), luckPoint = 2, attachedCardId = "",
                    favorite = card.Length > 2 ? 1 : 0,
                });
            state.Resource.ageageCoin = 100_000;
            state.Profile.boxSize = 2000;
        });
        StartupGame.SaveAccount(player);
        world.Start();
        world.TapUntilScene("Title");
        world.TapUntilScene("Home");
        Tap("Frame/Buttons/Team");
        WaitForScene("CharaMenu");
    }

    public TestHost Host => world.Host;

    public TestProxy Proxy => world.Proxy;

    public static CharacterList CardList => SceneObject.Find<CharacterList>();

    /// <summary>The player's data on the server.</summary>
    public PlayerState ServerState => world.Server.GetState(player);

    public void WaitForScene(string scene) => world.WaitForScene(scene);

    public void Tap(string path) => world.Tap(path);

    public string AnswerDialog(string button) => world.AnswerDialog(button);

    /// <summary>Taps a banner of the idol menu and waits for its screen.</summary>
    public void Open(int banner, string scene)
    {
        Tap($"b_menu_{banner}");
        WaitForScene(scene);
    }

    /// <summary>Taps the first card that matches.</summary>
    public CharacterCardData TapCard(Func<CharacterCardData, bool> predicate)
    {
        var cell = GetCell(CardList.ListChara.First(predicate));
        Tap(cell.Self.Name);
        return cell.Chara;
    }

    public CharacterCardData TapCard(string id) => TapCard(card => card.CardId == id && card.SelectNum == 0);

    public static CharacterListObj GetCell(CharacterCardData card) =>
        CardList.Grid.Self.GetAll<CharacterListObj>(includeHidden: true).First(cell => cell.Chara == card);

    /// <summary>Asserts that cards, teams and coins are the same in the game and on the server.</summary>
    public void AssertMatchesServer()
    {
        var stored = ServerState;
        var store = CharacterData.Instance;
        Assert.Equal(
            stored.Cards.Select(card => (card.uid, card.cardId, card.level, card.exp, card.luckPoint, card.favorite > 0)),
            Enumerable.Range(0, store.GetCharaCount()).Select(i => store.GetChara(i)!)
                .Select(card => (card.Id, card.CardId, card.Level, card.Exp, card.Luck, card.Favorite)));
        Assert.Equal(stored.Teams.SelectMany(team => team.memberUids), store.GetWebTeamList().SelectMany(team => team.memberUids));
        Assert.Equal((stored.Profile.teamId, stored.Resource.ageageCoin), (store.TeamNum + 1, UserPrefs.Instance.User.Resource.ageageCoin));
    }

    public void Dispose()
    {
        player.Dispose();
        world.Dispose();
    }
}

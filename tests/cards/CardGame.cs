using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Cards;

/// <summary>Runs the card screens with simulated touches and the game's own server.</summary>
sealed class CardGame : IDisposable
{
    readonly StartupGame game = new();
    readonly TestClient player;

    /// <param name="cards">The player's cards in addition to the starter team: "id level" or "id level locked".</param>
    public CardGame(params string[] cards)
    {
        player = TestClient.CreatePlayerAfterTutorial(game.Server);
        game.Server.ChangeState(player, state =>
        {
            foreach (string card in cards)
            {
                string[] parts = card.Split(' ');
                bool isLocked = parts.Length > 2;
                state.LastCardUid++;
                state.Cards.Add(new CardInfo
                {
                    uid = state.LastCardUid, cardId = parts[0], level = int.Parse(parts[1]), luckPoint = 2, attachedCardId = "",
                    favorite = isLocked ? 1 : 0,
                });
            }

            state.Resource.ageageCoin = 100_000;
            state.Profile.boxSize = 2000;
        });
        StartupGame.SaveAccount(player);
        game.Start();
        game.TapUntilScene("Title");
        game.TapUntilScene("Home");
        Tap("Frame/Buttons/Team");
        WaitForScene("CharaMenu");
    }

    public TestHost Host => game.Host;

    public TestProxy Proxy => game.Proxy;

    public static CharacterList CardList => SceneObject.Find<CharacterList>();

    /// <summary>The player's data on the server.</summary>
    public PlayerState ServerState => game.Server.GetState(player);

    public void WaitForScene(string scene) => game.WaitForScene(scene);

    public void Tap(string path) => game.Tap(path);

    public string AnswerDialog(string button) => game.AnswerDialog(button);

    /// <summary>Taps a banner in the idol menu and waits for its screen.</summary>
    public void Open(int banner, string scene)
    {
        Tap($"b_menu_{banner}");
        WaitForScene(scene);
    }

    /// <summary>Taps the first matching card, and returns it.</summary>
    public CharacterCardData TapCard(Func<CharacterCardData, bool> predicate)
    {
        var cell = GetCell(CardList.ListChara.First(predicate));
        Tap(cell.Self.Name);
        return cell.Chara;
    }

    /// <summary>Taps the first card with this ID that isn't selected.</summary>
    public CharacterCardData TapCard(string id) => TapCard(card => card.CardId == id && card.SelectNum == 0);

    public static CharacterListObj GetCell(CharacterCardData card) =>
        CardList.Grid.Self.GetAll<CharacterListObj>(includeHidden: true).First(cell => cell.Chara == card);

    /// <summary>Asserts that cards, teams and coins are the same in the game and on the server.</summary>
    public void AssertMatchesServer()
    {
        var server = ServerState;
        var store = CharacterData.Instance;
        var cards = Enumerable.Range(0, store.GetCharaCount()).Select(i => store.GetChara(i)!);
        Assert.Equal(
            server.Cards.Select(card => (card.uid, card.cardId, card.level, card.exp, card.luckPoint, card.favorite > 0)),
            cards.Select(card => (card.Id, card.CardId, card.Level, card.Exp, card.Luck, card.Favorite)));
        Assert.Equal(server.Teams.SelectMany(team => team.memberUids), store.GetWebTeamList().SelectMany(team => team.memberUids));
        Assert.Equal(server.Profile.teamId, store.TeamNum + 1);
        Assert.Equal(server.Resource.ageageCoin, UserPrefs.Instance.User.Resource.ageageCoin);
    }

    public void Dispose()
    {
        player.Dispose();
        game.Dispose();
    }
}

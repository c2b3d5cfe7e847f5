using net;
using Velmira.Server;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Cards;

/// <summary>Runs the card screens with simulated touches and the game's own server.</summary>
sealed class CardGame : IDisposable
{
    public const int StartCoins = 100_000;

    /// <summary>Luck of all cards created by <see cref="Card"/>.</summary>
    public const int CardLuck = 2;

    /// <summary>The screens in the idol menu, in the order of their banners.</summary>
    public static readonly string[] Screens = ["CharaTeam", "CharaLesson", "CharaEvolution", "CharaList", "CharaBook", "CharaSale"];

    readonly StartupGame game = new();
    readonly TestClient player;

    /// <summary>Opens the idol menu.</summary>
    /// <param name="cards">The player's cards in addition to the starter team.</param>
    public CardGame(params CardInfo[] cards)
    {
        player = TestClient.CreatePlayerAfterTutorial(game.Server);
        game.Server.ChangeState(player, state =>
        {
            foreach (var card in cards)
            {
                card.uid = ++state.LastCardUid;
                state.Cards.Add(card);
            }

            state.Resource.ageageCoin = StartCoins;
            state.Profile.boxSize = 2000;
        });
        StartupGame.SaveAccount(player);
        game.Start();
        game.TapUntilScene("Home");
        Tap("Frame/Buttons/Team");
        WaitForScene("CharaMenu");
    }

    public TestHost Host => game.Host;

    public TestProxy Proxy => game.Proxy;

    public static CharacterList CardList => SceneObject.Find<CharacterList>();

    /// <summary>The player's data on the server.</summary>
    public PlayerState ServerState => game.Server.GetState(player);

    /// <summary>Gives the player as many coins or other items as they can hold.</summary>
    public void GiveMaximum(string itemId) => game.Server.ChangeState(player, state =>
    {
        int maxCount = WebMasterData.Instance.Master.masterItem.Find(item => item.id == itemId)!.max_num;
        if (itemId == ItemIds.Coins)
            state.Resource.ageageCoin = maxCount;
        else
            state.Items[itemId] = maxCount;
    });

    public void WaitForScene(string scene) => game.WaitForScene(scene);

    public void Tap(string path) => game.Tap(path);

    public string AnswerDialog(string button) => game.AnswerDialog(button);

    public static CardInfo Card(string id, int level, bool isLocked = false) => new()
    {
        cardId = id, level = level, luckPoint = CardLuck, attachedCardId = "", favorite = isLocked ? 1 : 0,
    };

    public static string GetBanner(string screen) => $"b_menu_{Array.IndexOf(Screens, screen)}";

    /// <summary>Opens one of the <see cref="Screens"/> from the idol menu.</summary>
    public void Open(string screen)
    {
        Tap(GetBanner(screen));
        WaitForScene(screen);
    }

    public void ReturnToMenu()
    {
        Tap("ButtonBack");
        WaitForScene("CharaMenu");
    }

    public void TapFirstCard() => Tap("b_cell_0_0_0_idx");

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

using Velmira.Tests.Cards;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    // Cards that the player has for each of the requests. PreparePlayer adds them.
    const string FavoriteCard = "crd_11_0007", TrainedCard = "crd_32_0009", LessonCard = "crd_11_0008", EvolvingCard = "crd_32_0007",
        SoldCard = "crd_11_0009";

    /// <summary>Each entry starts at the home screen, sends its request and then closes all messages.</summary>
    [Fact]
    public void Card_requests_succeed_despite_connection_errors() => TestRequests(new()
    {
        ["card/modify_team"] = () =>
        {
            Open("CharaTeam");
            Host.RunFrames(30);
            Host.Type("InputTeamName", "★");
            // The screen saves changes when it closes.
            SendDespiteErrors(() => game.Tap("Frame/Buttons/Home"));
            game.WaitForScene("Home");
        },
        ["card/modify_favorites"] = () =>
        {
            Open("CharaList");
            TapCard(FavoriteCard);
            // This button marks the card as a favorite. Its name is the current state.
            game.Tap("ButtonUnlock");
            game.Tap("Status/RootStatus/ButtonBack");
            SendDespiteErrors(() => game.Tap("Frame/Buttons/Home"));
            game.WaitForScene("Home");
        },
        ["card/composite"] = () =>
        {
            Open("CharaLesson");
            TapCard(TrainedCard);
            game.Tap("RootIdentify/ButtonOk");
            TapCard(LessonCard);
            game.Tap("ListOkButton");
            SendDespiteErrors(() => game.Tap("ButtonStartLast"));
            LeaveResult();
        },
        ["card/evolution"] = () =>
        {
            Open("CharaEvolution");
            TapCard(EvolvingCard);
            game.Tap("ButtonIdentOk");
            SendDespiteErrors(() => game.Tap("Buttons/Ok"));
            LeaveResult();
        },
        ["card/sell"] = () => SellCard(sellsToTower: false),
        ["tower/card_exchange"] = () => SellCard(sellsToTower: true),
    });

    void SellCard(bool sellsToTower)
    {
        SceneCharaSale.UseTower = sellsToTower;
        Open("CharaSale");
        TapCard(SoldCard);
        game.Tap("ButtonOk");
        SendDespiteErrors(() => game.Tap("ButtonSell"));
        game.AnswerDialog("Ok");
    }

    /// <summary>Taps the first card with this ID that isn't selected yet.</summary>
    void TapCard(string id)
    {
        Host.RunFrames(10);
        Host.Tap(CardGame.GetCell(CardGame.CardList.ListChara.First(card => card.CardId == id && card.SelectNum == 0)).Self);
    }

    /// <summary>Taps through the animation and all messages until the card list is open again.</summary>
    void LeaveResult()
    {
        game.Tap("SkipButton");
        for (int i = 0; i < 100 && !StartupGame.CanTap("ButtonSort"); i++)
        {
            Host.RunFrames(20);
            if (CommonDialog.Instance.IsOpen())
                game.AnswerDialog("Ok");
            else if (!StartupGame.CanTap("ButtonSort"))
                Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
        }
    }
}

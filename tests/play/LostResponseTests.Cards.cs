using Velmira.Tests.Cards;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostResponseTests
{
    [Fact]
    public void Card_requests_survive_lost_responses() => TestRequests(new()
    {
        ["card/modify_team"] = () =>
        {
            Open("CharaTeam");
            Host.RunFrames(30);
            Host.Type("InputTeamName", "★");
            LoseResponses(() => game.Tap("Frame/Buttons/Home"));
            game.WaitForScene("Home");
        },
        ["card/modify_favorites"] = () =>
        {
            Open("CharaList");
            TapCard("crd_11_0007");
            game.Tap("ButtonUnlock");
            game.Tap("Status/RootStatus/ButtonBack");
            LoseResponses(() => game.Tap("Frame/Buttons/Home"));
            game.WaitForScene("Home");
        },
        ["card/composite"] = () =>
        {
            Open("CharaLesson");
            TapCard("crd_32_0009");
            game.Tap("RootIdentify/ButtonOk");
            TapCard("crd_11_0008");
            game.Tap("ButtonListOk");
            LoseResponses(() => game.Tap("ButtonStartLast"));
            LeaveResult();
        },
        ["card/evolution"] = () =>
        {
            Open("CharaEvolution");
            TapCard("crd_32_0007");
            game.Tap("ButtonIdentOk");
            LoseResponses(() => game.Tap("Buttons/Ok"));
            LeaveResult();
        },
        ["card/sell"] = () => SellCard(sellsToTower: false),
        ["tower/card_exchange"] = () => SellCard(sellsToTower: true),
    });

    void SellCard(bool sellsToTower)
    {
        SceneCharaSale.UseTower = sellsToTower;
        Open("CharaSale");
        TapCard("crd_11_0009");
        game.Tap("ButtonOk");
        LoseResponses(() => game.Tap("ButtonSell"));
        game.AnswerDialog("Ok");
    }

    void TapCard(string id)
    {
        Host.RunFrames(10);
        Host.Tap(CardGame.GetCell(CardGame.CardList.ListChara.First(card => card.CardId == id && card.SelectNum == 0)).Self);
    }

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

using Velmira.Tests.Cards;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Play;

public sealed partial class LostAnswerTests
{
    [Fact]
    public void Cards() => Walk(new()
    {
        ["card/modify_team"] = () =>
        {
            Open("CharaTeam");
            Host.Frames(30);
            Host.Type("InputTeamName", "★");
            Lose(() => world.Tap("Frame/Buttons/Home"));
            world.See("Home");
        },
        ["card/modify_favorites"] = () =>
        {
            Open("CharaList");
            TapCard("crd_11_0007");
            world.Tap("ButtonUnlock");
            world.Tap("Status/RootStatus/ButtonBack");
            Lose(() => world.Tap("Frame/Buttons/Home"));
            world.See("Home");
        },
        ["card/composite"] = () =>
        {
            Open("CharaLesson");
            TapCard("crd_32_0009");
            world.Tap("RootIdentify/ButtonOk");
            TapCard("crd_11_0008");
            world.Tap("ButtonListOk");
            Lose(() => world.Tap("ButtonStartLast"));
            LeaveResult();
        },
        ["card/evolution"] = () =>
        {
            Open("CharaEvolution");
            TapCard("crd_32_0007");
            world.Tap("ButtonIdentOk");
            Lose(() => world.Tap("Buttons/Ok"));
            LeaveResult();
        },
        ["card/sell"] = () => HandIn(tower: false),
        ["tower/card_exchange"] = () => HandIn(tower: true),
    });

    void HandIn(bool tower)
    {
        SceneCharaSale.UseTower = tower;
        Open("CharaSale");
        TapCard("crd_11_0009");
        world.Tap("ButtonOk");
        Lose(() => world.Tap("ButtonSell"));
        world.Answer("Ok");
    }

    void TapCard(string id)
    {
        Host.Frames(10);
        Host.Tap(CardGame.CellOf(CardGame.Grid.ListChara.First(card => card.CardId == id && card.SelectNum == 0)).Self);
    }

    void LeaveResult()
    {
        world.Tap("SkipButton");
        for (int i = 0; i < 100 && !StartWorld.CanTap("ButtonSort"); i++)
        {
            Host.Frames(20);
            if (CommonDialog.Instance.IsOpen())
                world.Answer("Ok");
            else if (!StartWorld.CanTap("ButtonSort"))
                Host.TapAt(new(Screen.Width / 2f, Screen.Height / 2f));
        }
    }
}

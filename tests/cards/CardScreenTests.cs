using System.Globalization;
using System.Numerics;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Cards;

/// <summary>Uses the card screens and checks that the server has stored what they show.</summary>
public class CardScreenTests
{
    const string NoteCardId = "crd_91_1002";
    const string RibbonCardId = "crd_73_1002";

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Lesson_runs_once_with_the_previewed_result(bool isResponseLost)
    {
        using var game = new CardGame("crd_32_0007 30", "crd_11_0007 5", "crd_11_0008 5 locked", NoteCardId + " 1");
        game.Open(1, "CharaLesson");
        var baseCard = game.TapCard("crd_32_0007");
        game.Tap("RootIdentify/ButtonOk");
        game.TapCard("crd_11_0008");
        game.TapCard(card => card.DeckFlag > 0);
        game.TapCard(card => card == baseCard);
        Assert.Empty(CardGame.CardList.ListSelect);
        game.TapCard("crd_11_0007");
        game.TapCard(NoteCardId);
        game.Tap("ButtonListOk");
        Assert.False(StartupGame.CanTap("ButtonStartLast"), "A double tap should not start the lesson.");
        int previewedLevel = int.Parse(game.Host.Text("LabelLevelToLast"));
        string luck = game.Host.Text("LabelLuckToLast");
        int price = GetPrice(game);
        Assert.Equal(30 * 2 * 100, price);
        Assert.Equal("4", luck);

        TapDuringRequest(game, isResponseLost ? "card/composite" : "", "ButtonStartLast", "ButtonBack", "Buttons/Home");
        game.Tap("SkipButton");
        game.Host.RunFrames(8);
        game.Host.TapAt(Input.MousePosition);
        game.Host.RunUntil(() => game.Host.Get("RootParam").IsShown);
        Assert.Equal(baseCard.Level.ToString(), game.Host.Text("RootParam/LabelLevelTo"));
        Assert.Equal(luck, game.Host.Text("RootParam/LabelLuckTo"));
        game.Host.RunFrames(20);
        Assert.True(game.Host.Get("RootParam").IsShown, "A double tap on the skip button should not close the result.");
        Assert.False(CommonDialog.Instance.IsOpen());
        CloseResult(game, "CharaLesson");

        game.AssertMatchesServer();
        Assert.True(baseCard.Level >= previewedLevel);
        Assert.Equal(100_000 - price, game.ServerState.Resource.ageageCoin);
        Assert.DoesNotContain(CardGame.CardList.ListChara, card => card.CardId == "crd_11_0007");
    }

    [Fact]
    public void Friend_ticket_stays_on_the_card_and_raises_its_piece_bonus()
    {
        const string Ticket = "crd_81_0003";
        using var game = new CardGame("crd_32_0001 30", Ticket + " 1");
        game.Open(1, "CharaLesson");
        var baseCard = game.TapCard("crd_32_0001");
        game.Tap("RootIdentify/ButtonOk");
        game.TapCard(Ticket);
        game.Tap("ButtonListOk");
        game.Tap("ButtonStartLast");
        game.Host.RunUntil(() => game.Host.Get("RootIdentifyBondslip").IsShown);
        Assert.Equal(10, GetTotalBonus("RowAfter") - GetTotalBonus("RowBefore"));
        game.Tap("RootIdentifyBondslip/ButtonUse");
        game.Tap("SkipButton");
        game.Host.RunUntil(() => game.Host.Get("RootParam").IsShown);
        game.Host.RunFrames(20);
        CloseResult(game, "CharaLesson");

        game.AssertMatchesServer();
        Assert.Equal(Ticket, baseCard.AttachCardId);
        Assert.Equal(Ticket, game.ServerState.Cards.Single(card => card.uid == baseCard.Id).attachedCardId);
        Assert.DoesNotContain(game.ServerState.Cards, static card => card.cardId == Ticket);

        int GetTotalBonus(string row)
        {
            var shownSlots = game.Host.Get(row).Children.Where(static slot => slot.Active);
            // The labels show text like "+15%".
            return shownSlots.Sum(static slot => int.Parse(slot.Child(0).Get<Label>().Text.Trim('+', '%')));
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Evolution_uses_its_materials_once(bool isResponseLost)
    {
        using var game = new CardGame(["crd_32_0007 45", .. Enumerable.Repeat(RibbonCardId + " 1", 5)]);
        game.Open(2, "CharaEvolution");
        var card = game.TapCard("crd_32_0007");
        game.Tap("ButtonIdentOk");
        game.Host.RunUntil(() => StartupGame.CanTap("Buttons/Ok"));
        Assert.StartsWith(card.Name, CommonDialog.Instance.Body.Text);
        TapDuringRequest(game, isResponseLost ? "card/evolution" : "", "Buttons/Ok", "Buttons/Cancel", "ButtonCancel");
        if (isResponseLost)
            game.Tap("SkipButton");
        game.Host.RunUntil(() => game.Host.Get("_main/Root/tap").IsShown);
        Assert.Equal(1, game.Host.Get("Dialog").Get<Panel>().Alpha);
        game.Host.RunFrames(60);
        CloseResult(game, "CharaEvolution");

        game.AssertMatchesServer();
        Assert.Equal("crd_33_0007", card.CardId);
        Assert.Equal(1, card.Level);
        Assert.Equal(1, game.ServerState.Cards.Count(static owned => owned.cardId == RibbonCardId));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Sale_pays_the_shown_price_once_and_excludes_locked_cards_and_teams(bool isResponseLost)
    {
        using var game = new CardGame("crd_32_0007 45", "crd_11_0007 5", NoteCardId + " 1");
        game.Open(3, "CharaList");
        game.TapCard("crd_11_0007");
        game.Tap("ButtonUnlock");
        game.Tap("Status/RootStatus/ButtonBack");
        game.Tap("ButtonBack");
        game.WaitForScene("CharaMenu");

        // Pretend that the sale screen was last opened from the tower. The card menu must reset this flag.
        SceneCharaSale.UseTower = true;
        game.Open(5, "CharaSale");
        game.TapCard("crd_11_0007");
        game.TapCard(card => card.DeckFlag > 0);
        Assert.Empty(CardGame.CardList.ListSelect);
        game.TapCard("crd_32_0007");
        game.TapCard(NoteCardId);
        game.Tap("ButtonSort");
        Assert.False(StartupGame.CanTap("ButtonOk"));
        game.Tap("ButtonSortCancel");
        game.Tap("ButtonOk");
        int price = GetPrice(game);
        game.Tap("ButtonSell");
        TapDuringRequest(game, isResponseLost ? "card/sell" : "", "Buttons/Yes", "ButtonSell", "ButtonCancel");
        game.Host.RunUntil(() => StartupGame.CanTap("Buttons/Ok"));
        Assert.StartsWith($"{price:N0}", game.AnswerDialog("Ok"));
        Assert.Equal("0", game.Host.Text("LabelMoney"));

        game.AssertMatchesServer();
        Assert.Equal(100_000 + price, game.ServerState.Resource.ageageCoin);
        Assert.True(game.ServerState.Cards.Single(card => card.cardId == "crd_11_0007").favorite > 0);
    }

    [Fact]
    public void Exchange_with_a_full_bag_shows_a_notice()
    {
        using var game = new CardGame("crd_32_0007 45");
        SceneCharaSale.UseTower = true;
        NullScene.MoveNextScene("CharaSale");
        game.WaitForScene("CharaSale");
        game.TapCard("crd_32_0007");
        game.Tap("ButtonOk");
        game.Tap("ButtonSell");
        game.Proxy.Fault = new("tower/card_exchange", Response: $$"""{"statusCode":{{vosk.SystemErrorCode.CARD_SALE_LIMIT_COUNT}}}""");
        game.Tap("Buttons/Yes");
        game.Host.RunUntil(() => StartupGame.CanTap("Buttons/Ok"));
        Assert.Contains("もうもてません", game.AnswerDialog("Ok"));
        game.Tap("ButtonBack");
        Assert.NotEmpty(CardGame.CardList.ListSelect);
        game.Tap("ButtonBack");
        game.WaitForScene("CharaMenu");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Leaving_the_editor_saves_a_new_team(bool isResponseLost)
    {
        using var game = new CardGame("crd_32_0007 45", "crd_11_0005 5");
        game.Open(0, "CharaTeam");
        game.Tap("TeamRoot/ButtonRight");
        foreach (var (slot, card) in new[] { (0, "crd_32_0007"), (1, "crd_11_0005") })
        {
            game.Tap($"b_slot_{slot}");
            game.TapCard(card);
            game.Tap("CharacterChange/TopRoot/ButtonOk");
        }

        game.Tap("b_slot_1");
        game.Tap("ButtonReplace");
        game.TapCard("crd_32_0007");
        game.Tap("CharacterChange/TopRoot/ButtonOk");
        game.Host.Type("InputTeamName", "★");
        game.Tap("ButtonMain");
        TapDuringRequest(game, isResponseLost ? "card/modify_team" : "", "Frame/Buttons/Home", "ButtonBack", "ButtonClear");
        game.WaitForScene("Home");

        game.AssertMatchesServer();
        var team = game.ServerState.Teams[1];
        var members = team.memberUids.Take(2).Select(uid => game.ServerState.Cards.Single(card => card.uid == uid));
        Assert.Equal(["crd_11_0005", "crd_32_0007"], members.Select(static card => card.cardId));
        Assert.EndsWith("★", team.name);
        Assert.Equal(2, game.ServerState.Profile.teamId);
        Assert.Equal(team.memberUids[0], game.ServerState.Profile.leaderCardUid);
    }

    [Theory]
    [InlineData(1, "CharaLesson")]
    [InlineData(2, "CharaEvolution")]
    [InlineData(4, "CharaBook")]
    [InlineData(5, "CharaSale")]
    public void Quick_taps_open_and_close_a_screen_once(int button, string scene)
    {
        using var game = new CardGame("crd_32_0007 30");
        game.Open(button, scene);
        game.Tap("Ui/ButtonBack");
        game.Host.Tap("Ui/ButtonBack");
        Assert.Single(game.Host.PlayedClips, "SE_CANCEL");
        game.WaitForScene("CharaMenu");
        game.Host.PlayedClips.Clear();
        game.Tap("b_menu_0");
        game.Host.Tap("b_menu_3");
        Assert.Single(game.Host.PlayedClips, "SE_OK");
        game.WaitForScene("CharaTeam");
    }

    /// <summary>Taps a button that sends a request, then keeps tapping buttons until the response arrives.</summary>
    /// <param name="lostPath">Path of the request whose first response is lost, or "" if none is lost.</param>
    static void TapDuringRequest(CardGame game, string lostPath, string button, params string[] otherButtons)
    {
        if (lostPath != "")
            game.Proxy.Fault = new(lostPath, ReachesServer: true);
        game.Host.HoldResponses = true;
        game.Tap(button);
        string[] targets = [button, .. otherButtons];
        for (int i = 0; i < 12; i++)
        {
            string target = targets[i % targets.Length];
            if (StartupGame.CanTap(target))
                game.Host.Tap(target);
            game.Host.RunFrames();
        }

        game.Host.HoldResponses = false;
        if (lostPath == "")
            return;
        game.Host.RunUntil(() => StartupGame.CanTap("Buttons/Retry"));
        game.Proxy.Fault = null;
        game.Tap("Buttons/Retry");
    }

    static int GetPrice(CardGame game) => int.Parse(game.Host.Text("LabelMoneyLast"), NumberStyles.Number);

    /// <summary>Closes the result and the notice about cleared missions.</summary>
    static void CloseResult(CardGame game, string scene)
    {
        // Hold for a second, because a long press must close the result too.
        Vector2 middle = new(Screen.Width / 2f, Screen.Height / 2f);
        game.Host.Drag(middle, middle, 60);
        game.Host.RunFrames(5);
        if (CommonDialog.Instance.IsOpen())
            game.AnswerDialog("Ok");
        game.Host.RunUntil(() => StartupGame.CanTap("ButtonSort"));
        Assert.Equal(scene, Scenes.Active);
    }
}

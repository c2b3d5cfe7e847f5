using System.Globalization;
using System.Numerics;
using Velmira.Tests.Startup;
using static Velmira.Tests.Cards.CardGame;

namespace Velmira.Tests.Cards;

/// <summary>
/// Uses the card screens and checks that the server has stored what they show. Some tests run twice: the second time,
/// the response gets lost, and the player has to retry.
/// </summary>
public class CardScreenTests
{
    /// <summary>A card with the rarity SR+, and its evolved form.</summary>
    const string Yukiha = "crd_32_0007", YukihaEvolved = "crd_33_0007";

    /// <summary>The same idol with the rarity N.</summary>
    const string YukihaN = "crd_11_0007";

    const string Towane = "crd_11_0008";
    const string Sumika = "crd_11_0005";
    const string Note = "crd_91_1002";
    const string Ribbon = "crd_73_1002";

    /// <summary>A friend ticket works only on cards like Honomi's, which already give a bonus for Yuzuha's pieces.</summary>
    const string YuzuhasTicket = "crd_81_0003", Honomi = "crd_32_0001";

    const int YukihaMaxLevel = 45;

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Lesson_runs_once_with_the_previewed_result(bool isResponseLost)
    {
        using var game = new CardGame(Card(Yukiha, level: 30), Card(YukihaN, level: 5), Card(Note, level: 1));
        game.Open("CharaLesson");
        var trainedCard = game.TapCard(Yukiha);
        game.Tap("RootIdentify/ButtonOk");
        game.TapCard(YukihaN);
        game.TapCard(Note);
        game.Tap("ButtonListOk");
        Assert.False(StartupGame.CanTap("ButtonStartLast"), "A double tap should not start the lesson.");

        int previewedLevel = int.Parse(game.Host.Text("LabelLevelToLast"));
        int previewedLuck = int.Parse(game.Host.Text("LabelLuckToLast"));
        int price = GetPrice(game);
        const int MaterialCount = 2;
        Assert.Equal(trainedCard.Level * MaterialCount * CharacterCardData.PriceLesson, price);
        // Only the card of the same idol gives its luck.
        Assert.Equal(CardLuck + CardLuck, previewedLuck);

        TapDuringRequest(game, isResponseLost ? "card/composite" : "", "ButtonStartLast", "ButtonBack", "Buttons/Home");
        DoubleTapSkipButton(game);
        Assert.True(game.Host.Get("RootParam").IsShown, "A double tap on the skip button should not close the result.");
        Assert.False(CommonDialog.Instance.IsOpen());
        Assert.Equal(trainedCard.Level.ToString(), game.Host.Text("RootParam/LabelLevelTo"));
        Assert.Equal(previewedLuck.ToString(), game.Host.Text("RootParam/LabelLuckTo"));
        CloseResult(game, "CharaLesson");

        game.AssertMatchesServer();
        // If the lesson was a great success, the level is even higher than in the preview.
        Assert.True(trainedCard.Level >= previewedLevel);
        Assert.Equal(StartCoins - price, game.ServerState.Resource.ageageCoin);
        Assert.DoesNotContain(CardList.ListChara, card => card.CardId == YukihaN);
    }

    [Fact]
    public void Lesson_does_not_use_locked_cards_team_members_or_the_trained_card()
    {
        using var game = new CardGame(Card(Yukiha, level: 30), Card(Towane, level: 5, isLocked: true));
        game.Open("CharaLesson");
        var trainedCard = game.TapCard(Yukiha);
        game.Tap("RootIdentify/ButtonOk");

        game.TapCard(Towane);
        game.TapCard(IsInTeam);
        game.TapCard(card => card == trainedCard);

        Assert.Empty(CardList.ListSelect);
    }

    [Fact]
    public void Friend_ticket_stays_on_the_card_and_raises_its_piece_bonus()
    {
        const int TicketBonus = 10;
        using var game = new CardGame(Card(Honomi, level: 30), Card(YuzuhasTicket, level: 1));
        game.Open("CharaLesson");
        var trainedCard = game.TapCard(Honomi);
        game.Tap("RootIdentify/ButtonOk");
        game.TapCard(YuzuhasTicket);
        game.Tap("ButtonListOk");
        game.Tap("ButtonStartLast");
        game.Host.RunUntil(() => game.Host.Get("RootIdentifyBondslip").IsShown);
        Assert.Equal(TicketBonus, GetTotalBonus("RowAfter") - GetTotalBonus("RowBefore"));

        game.Tap("RootIdentifyBondslip/ButtonUse");
        game.Tap("SkipButton");
        game.Host.RunUntil(() => game.Host.Get("RootParam").IsShown);
        game.Host.RunFrames(20);
        CloseResult(game, "CharaLesson");

        game.AssertMatchesServer();
        Assert.Equal(YuzuhasTicket, trainedCard.AttachCardId);
        Assert.Equal(YuzuhasTicket, game.ServerState.Cards.Single(card => card.uid == trainedCard.Id).attachedCardId);
        Assert.DoesNotContain(game.ServerState.Cards, static card => card.cardId == YuzuhasTicket);

        int GetTotalBonus(string row)
        {
            var shownSlots = game.Host.Get(row).Children.Where(static slot => slot.Active);
            // The labels show text like "+15%".
            return shownSlots.Sum(static slot => int.Parse(slot.Child(0).Get<Label>().Text.Trim('+', '%')));
        }
    }

    /// <summary>If the response gets lost, the player also skips the animation.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Evolution_uses_its_materials_once(bool isResponseLost)
    {
        const int RequiredRibbons = 4;
        var ribbons = Enumerable.Range(0, RequiredRibbons + 1).Select(static _ => Card(Ribbon, level: 1));
        using var game = new CardGame([Card(Yukiha, YukihaMaxLevel), .. ribbons]);
        game.Open("CharaEvolution");
        var card = game.TapCard(Yukiha);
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
        Assert.Equal(YukihaEvolved, card.CardId);
        Assert.Equal(1, card.Level);
        Assert.Single(game.ServerState.Cards, static owned => owned.cardId == Ribbon);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Sale_pays_the_shown_price_once(bool isResponseLost)
    {
        using var game = new CardGame(Card(Yukiha, YukihaMaxLevel), Card(Note, level: 1));
        // The sale screen was last opened from the tower, where cards are exchanged for bells. The menu must reset that.
        SceneCharaSale.UseTower = true;
        game.Open("CharaSale");
        game.TapCard(Yukiha);
        game.TapCard(Note);
        game.Tap("ButtonOk");
        int price = GetPrice(game);

        game.Tap("ButtonSell");
        TapDuringRequest(game, isResponseLost ? "card/sell" : "", "Buttons/Yes", "ButtonSell", "ButtonCancel");
        game.Host.RunUntil(() => StartupGame.CanTap("Buttons/Ok"));
        Assert.StartsWith($"{price:N0}", game.AnswerDialog("Ok"));
        Assert.Equal("0", game.Host.Text("LabelMoney"));

        game.AssertMatchesServer();
        Assert.Equal(StartCoins + price, game.ServerState.Resource.ageageCoin);
    }

    [Fact]
    public void Locked_cards_and_team_members_cannot_be_sold()
    {
        using var game = new CardGame(Card(YukihaN, level: 5));
        game.Open("CharaList");
        game.TapCard(YukihaN);
        // This button shows an open lock. A tap locks the card.
        game.Tap("ButtonUnlock");
        game.Tap("Status/RootStatus/ButtonBack");
        game.ReturnToMenu();
        Assert.True(game.ServerState.Cards.Single(card => card.cardId == YukihaN).favorite > 0);

        game.Open("CharaSale");
        game.TapCard(YukihaN);
        game.TapCard(IsInTeam);

        Assert.Empty(CardList.ListSelect);
    }

    [Fact]
    public void Open_sort_panel_covers_the_ok_button()
    {
        using var game = new CardGame(Card(Yukiha, level: 1));
        game.Open("CharaSale");
        game.TapCard(Yukiha);

        game.Tap("ButtonSort");
        Assert.False(StartupGame.CanTap("ButtonOk"));

        game.Tap("ButtonSortCancel");
        Assert.True(StartupGame.CanTap("ButtonOk"));
    }

    [Fact]
    public void Exchange_with_a_full_bag_shows_a_notice_and_keeps_the_selection()
    {
        using var game = new CardGame(Card(Yukiha, YukihaMaxLevel));
        SceneCharaSale.UseTower = true;
        NullScene.MoveNextScene("CharaSale");
        game.WaitForScene("CharaSale");
        game.TapCard(Yukiha);
        game.Tap("ButtonOk");
        game.Tap("ButtonSell");
        game.Proxy.Fault = new("tower/card_exchange", Response: $$"""{"statusCode":{{vosk.SystemErrorCode.CARD_SALE_LIMIT_COUNT}}}""");

        game.Tap("Buttons/Yes");
        game.Host.RunUntil(() => StartupGame.CanTap("Buttons/Ok"));
        Assert.Contains("もうもてません", game.AnswerDialog("Ok"));

        // The button first returns from the confirmation to the selection.
        game.Tap("ButtonBack");
        Assert.NotEmpty(CardList.ListSelect);
        game.ReturnToMenu();
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Leaving_the_editor_saves_a_new_team(bool isResponseLost)
    {
        const int SecondTeam = 1;
        using var game = new CardGame(Card(Yukiha, YukihaMaxLevel), Card(Sumika, level: 5));
        game.Open("CharaTeam");
        game.Tap("TeamRoot/ButtonRight");
        ChooseMember(0, Yukiha);
        ChooseMember(1, Sumika);
        // Yukiha is already in the team, so the two swap slots.
        ChooseMember(1, Yukiha, isSlotFilled: true);
        game.Host.Type("InputTeamName", "★");
        game.Tap("ButtonMain");

        TapDuringRequest(game, isResponseLost ? "card/modify_team" : "", "Frame/Buttons/Home", "ButtonBack", "ButtonClear");
        game.WaitForScene("Home");

        game.AssertMatchesServer();
        var team = game.ServerState.Teams[SecondTeam];
        var members = team.memberUids.Take(2).Select(uid => game.ServerState.Cards.Single(card => card.uid == uid));
        Assert.Equal([Sumika, Yukiha], members.Select(static card => card.cardId));
        Assert.EndsWith("★", team.name);
        Assert.Equal(team.teamId, game.ServerState.Profile.teamId);
        Assert.Equal(team.memberUids[0], game.ServerState.Profile.leaderCardUid);

        void ChooseMember(int slot, string card, bool isSlotFilled = false)
        {
            game.Tap($"b_slot_{slot}");
            if (isSlotFilled)
                game.Tap("ButtonReplace");
            game.TapCard(card);
            game.Tap("CharacterChange/TopRoot/ButtonOk");
        }
    }

    [Theory]
    [InlineData("CharaLesson")]
    [InlineData("CharaEvolution")]
    [InlineData("CharaBook")]
    [InlineData("CharaSale")]
    public void Quick_taps_open_and_close_a_screen_once(string screen)
    {
        using var game = new CardGame(Card(Yukiha, level: 30));
        game.Open(screen);
        game.Tap("Ui/ButtonBack");
        game.Host.Tap("Ui/ButtonBack");
        Assert.Single(game.Host.PlayedClips, "SE_CANCEL");
        game.WaitForScene("CharaMenu");

        game.Host.PlayedClips.Clear();
        game.Tap(GetBanner("CharaTeam"));
        game.Host.Tap(GetBanner("CharaList"));
        Assert.Single(game.Host.PlayedClips, "SE_OK");
        game.WaitForScene("CharaTeam");
    }

    static bool IsInTeam(CharacterCardData card) => card.DeckFlag > 0;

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

    /// <summary>Taps the skip button twice within a fifth of a second and waits for the result.</summary>
    static void DoubleTapSkipButton(CardGame game)
    {
        game.Tap("SkipButton");
        game.Host.RunFrames(8);
        game.Host.TapAt(Input.MousePosition);
        game.Host.RunUntil(() => game.Host.Get("RootParam").IsShown);
        game.Host.RunFrames(20);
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

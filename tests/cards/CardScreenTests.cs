using System.Globalization;
using System.Numerics;
using net;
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

    const int OneSecond = 60;

    /// <summary>Text on the result of an evolution, shown as soon as a tap can close it.</summary>
    const string TapToContinue = "_main/Root/tap";

    /// <summary>Number of ribbons that Yukiha's evolution uses.</summary>
    const int RequiredRibbons = 4;

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Lesson_runs_once_with_the_previewed_result(bool isResponseLost)
    {
        using var game = new CardGame(Card(Yukiha, level: 30), Card(YukihaN, level: 5), Card(Note, level: 1));
        var trainedCard = ChooseLesson(game, Yukiha, YukihaN, Note);
        int previewedLevel = int.Parse(game.Host.Text("LabelLevelToLast"));
        string previewedLuck = game.Host.Text("LabelLuckToLast");
        int price = GetPrice(game);

        TapDuringRequest(game, "card/composite", isResponseLost, "ButtonStartLast", "ButtonBack", "Buttons/Home");
        SkipLessonAnimation(game);
        Assert.Equal(trainedCard.Level.ToString(), game.Host.Text("RootParam/LabelLevelTo"));
        Assert.Equal(previewedLuck, game.Host.Text("RootParam/LabelLuckTo"));
        CloseResult(game, "CharaLesson");

        game.AssertMatchesServer();
        // If the lesson was a great success, the level is even higher than in the preview.
        Assert.True(trainedCard.Level >= previewedLevel);
        Assert.Equal(StartCoins - price, game.ServerState.Resource.ageageCoin);
        Assert.DoesNotContain(CardList.ListChara, card => card.CardId == YukihaN);
    }

    [Fact]
    public void Lesson_preview_shows_the_price_and_the_added_luck()
    {
        const int Level = 30;
        using var game = new CardGame(Card(Yukiha, Level), Card(YukihaN, level: 5), Card(Note, level: 1));

        ChooseLesson(game, Yukiha, YukihaN, Note);

        const int MaterialCount = 2;
        Assert.Equal(Level * MaterialCount * CharacterCardData.PriceLesson, GetPrice(game));
        // Only the card of the same idol adds its luck.
        Assert.Equal($"{CardLuck + CardLuck}", game.Host.Text("LabelLuckToLast"));
    }

    [Fact]
    public void Double_tap_on_the_ok_button_does_not_start_the_lesson()
    {
        using var game = new CardGame(Card(Yukiha, level: 30), Card(Note, level: 1));

        // This taps the OK button last. The start button appears in its place.
        ChooseLesson(game, Yukiha, Note);

        Assert.True(game.Host.Get("ButtonStartLast").IsShown);
        Assert.False(StartupGame.CanTap("ButtonStartLast"), "A second tap would start the lesson.");
    }

    [Fact]
    public void Double_tap_on_the_skip_button_does_not_close_the_lesson_result()
    {
        const int DoubleTapFrames = 8;
        using var game = new CardGame(Card(Yukiha, level: 30), Card(Note, level: 1));
        ChooseLesson(game, Yukiha, Note);
        game.Tap("ButtonStartLast");

        game.Tap("SkipButton");
        game.Host.RunFrames(DoubleTapFrames);
        game.Host.TapAt(Input.MousePosition);
        game.Host.RunFrames(OneSecond);

        Assert.True(game.Host.Get("RootParam").IsShown);
        // Closing the result would open the notice about cleared missions.
        Assert.False(CommonDialog.Instance.IsOpen());
    }

    /// <summary>Otherwise, players who tap one note after another would also use up their ribbons.</summary>
    [Fact]
    public void Ribbons_come_after_all_notes()
    {
        const string BlueNote = "crd_63_1002";
        string[] cards = [Ribbon, Note, BlueNote, Ribbon];
        using var game = new CardGame(Array.ConvertAll(cards, static id => Card(id, level: 1)));
        game.Open("CharaLesson");

        game.Tap("ButtonSort");
        game.Tap("t_sort_synth");
        game.Tap("ButtonSortOk");

        var materials = CardList.ListChara.Where(static card => card.SynthesisOnly).Select(static card => card.CardId).Distinct();
        Assert.Equal([BlueNote, Note, Ribbon], materials);
    }

    [Theory]
    [InlineData(Note, false)]
    [InlineData(Ribbon, true)]
    public void Lesson_warns_before_it_uses_up_a_ribbon(string material, bool hasWarning)
    {
        using var game = new CardGame(Card(Yukiha, level: 30), Card(material, level: 1));

        ChooseLesson(game, Yukiha, material);

        Assert.Equal(hasWarning, game.Host.Get("RibbonWarning").IsShown);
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
        var trainedCard = ChooseLesson(game, Honomi, YuzuhasTicket);

        game.Tap("ButtonStartLast");
        game.Host.RunUntil(() => game.Host.Get("RootIdentifyBondslip").IsShown);
        Assert.Equal(TicketBonus, GetTotalBonus("RowAfter") - GetTotalBonus("RowBefore"));

        game.Tap("RootIdentifyBondslip/ButtonUse");
        SkipLessonAnimation(game);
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

    [Fact]
    public void Evolution_asks_for_confirmation_with_the_name_of_the_card()
    {
        using var game = CreateGameWithRibbons(RequiredRibbons);

        var card = ChooseEvolution(game);

        Assert.StartsWith(card.Name, CommonDialog.Instance.Body.Text);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Evolution_uses_its_materials_once(bool isResponseLost)
    {
        using var game = CreateGameWithRibbons(RequiredRibbons + 1);
        var card = ChooseEvolution(game);

        TapDuringRequest(game, "card/evolution", isResponseLost, "Buttons/Ok", "Buttons/Cancel", "ButtonCancel");
        game.Host.RunUntil(() => game.Host.Get(TapToContinue).IsShown);
        // The result must have faded in completely before a tap can close it.
        Assert.Equal(1, game.Host.Get("Dialog").Get<Panel>().Alpha);
        CloseResult(game, "CharaEvolution");

        game.AssertMatchesServer();
        Assert.Equal(YukihaEvolved, card.CardId);
        Assert.Equal(1, card.Level);
        Assert.Single(game.ServerState.Cards, static owned => owned.cardId == Ribbon);
    }

    [Fact]
    public void Skipping_the_evolution_animation_shows_the_result_immediately()
    {
        using var game = CreateGameWithRibbons(RequiredRibbons);
        ChooseEvolution(game);
        game.Tap("Buttons/Ok");

        game.Tap("SkipButton");
        game.Host.RunFrames(5);

        Assert.Equal(1, game.Host.Get("Dialog").Get<Panel>().Alpha);
        Assert.True(game.Host.Get(TapToContinue).IsShown);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Sale_pays_the_shown_price_once(bool isResponseLost)
    {
        using var game = new CardGame(Card(Yukiha, YukihaMaxLevel), Card(Note, level: 1));
        game.Open("CharaSale");
        game.TapCard(Yukiha);
        game.TapCard(Note);
        game.Tap("ButtonOk");
        int price = GetPrice(game);

        game.Tap("ButtonSell");
        TapDuringRequest(game, "card/sell", isResponseLost, "Buttons/Yes", "ButtonSell", "ButtonCancel");
        game.Host.RunUntil(() => StartupGame.CanTap("Buttons/Ok"));
        string message = game.AnswerDialog("Ok");

        Assert.StartsWith($"{price:N0}", message);
        Assert.Equal(StartCoins + price, game.ServerState.Resource.ageageCoin);
        game.AssertMatchesServer();
        Assert.True(game.Host.Text("LabelMoney") == "0", "The sold cards are still selected.");
    }

    [Fact]
    public void Idol_menu_opens_the_sale_for_coins_even_after_a_visit_to_the_tower()
    {
        using var game = new CardGame();
        // The tower opens the same screen to exchange cards for golden bells.
        SceneCharaSale.UseTower = true;

        game.Open("CharaSale");

        Assert.False(SceneCharaSale.UseTower);
        Assert.True(game.Host.Get("LabelMoney").IsShown);
    }

    [Fact]
    public void Locked_cards_and_team_members_cannot_be_sold()
    {
        using var game = new CardGame(Card(YukihaN, level: 5, isLocked: true));
        game.Open("CharaSale");

        game.TapCard(YukihaN);
        game.TapCard(IsInTeam);

        Assert.Empty(CardList.ListSelect);
    }

    [Fact]
    public void Card_locked_in_the_card_list_is_locked_on_the_server()
    {
        using var game = new CardGame(Card(YukihaN, level: 5));
        game.Open("CharaList");
        game.TapCard(YukihaN);

        // This button shows an open lock. A tap locks the card.
        game.Tap("ButtonUnlock");
        game.Tap("Status/RootStatus/ButtonBack");
        game.ReturnToMenu();

        Assert.Equal(1, game.ServerState.Cards.Single(card => card.cardId == YukihaN).favorite);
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

    [Theory]
    [InlineData(ItemIds.Coins)]
    [InlineData(ItemIds.GoldenBells)]
    public void Sale_with_full_coins_or_bells_shows_a_notice_and_keeps_the_cards(string currency)
    {
        const string BagIsFull = "もうもてません";
        using var game = new CardGame(Card(Yukiha, YukihaMaxLevel));
        game.GiveMaximum(currency);
        // The sale screen is also the tower's screen for exchanging cards for bells.
        SceneCharaSale.UseTower = currency == ItemIds.GoldenBells;
        NullScene.MoveNextScene("CharaSale");
        game.WaitForScene("CharaSale");
        game.TapCard(Yukiha);
        game.Tap("ButtonOk");
        game.Tap("ButtonSell");

        game.Tap("Buttons/Yes");
        game.Host.RunUntil(() => StartupGame.CanTap("Buttons/Ok"));
        string message = game.AnswerDialog("Ok");
        Assert.Contains(BagIsFull, message);
        Assert.Contains(game.ServerState.Cards, card => card.cardId == Yukiha);

        // The button first returns from the confirmation to the selection, then to the menu.
        game.Tap("ButtonBack");
        Assert.Equal([Yukiha], CardList.ListSelect.Select(card => card.CardId));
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

        TapDuringRequest(game, "card/modify_team", isResponseLost, "Frame/Buttons/Home", "ButtonBack", "ButtonClear");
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
    [InlineData("CharaTeam", "TeamRoot/ButtonRight", "b_slot_0")]
    public void Lists_open_on_a_card_that_can_be_chosen(string screen, params string[] buttonsToOpenList)
    {
        using var game = CreateGameWithManyNotes();
        game.Open("CharaList");
        ShowMaterialsFirst(game);
        game.ReturnToMenu();

        game.Open(screen);
        foreach (string button in buttonsToOpenList)
            game.Tap(button);

        game.TapCard(Yukiha);
    }

    [Fact]
    public void Next_card_can_be_chosen_after_a_lesson_with_materials_first()
    {
        using var game = CreateGameWithManyNotes();
        game.Open("CharaLesson");
        game.TapCard(Yukiha);
        game.Tap("RootIdentify/ButtonOk");
        ShowMaterialsFirst(game);
        game.TapCard(Note);
        game.Tap("ListOkButton");

        game.Tap("ButtonStartLast");
        SkipLessonAnimation(game);
        CloseResult(game, "CharaLesson");

        game.TapCard(Yukiha);
    }

    [Fact]
    public void Double_tap_on_the_back_button_closes_a_screen_once()
    {
        using var game = new CardGame(Card(Yukiha, level: 30));
        foreach (string screen in new[] { "CharaLesson", "CharaEvolution", "CharaBook", "CharaSale" })
        {
            game.Open(screen);
            game.Host.PlayedClips.Clear();

            game.Tap("Ui/ButtonBack");
            game.Host.Tap("Ui/ButtonBack");

            Assert.Single(game.Host.PlayedClips, "SE_CANCEL");
            game.WaitForScene("CharaMenu");
        }
    }

    [Fact]
    public void Quick_taps_on_two_banners_open_only_the_first_screen()
    {
        using var game = new CardGame();
        game.Host.PlayedClips.Clear();

        game.Tap(GetBanner("CharaTeam"));
        game.Host.Tap(GetBanner("CharaList"));

        Assert.Single(game.Host.PlayedClips, "SE_OK");
        game.WaitForScene("CharaTeam");
    }

    static bool IsInTeam(CharacterCardData card) => card.DeckFlag > 0;

    /// <summary>Chooses a card to train and its materials. Returns the card to train.</summary>
    static CharacterCardData ChooseLesson(CardGame game, string id, params string[] materials)
    {
        game.Open("CharaLesson");
        var trainedCard = game.TapCard(id);
        game.Tap("RootIdentify/ButtonOk");
        foreach (string material in materials)
            game.TapCard(material);
        game.Tap("ListOkButton");
        return trainedCard;
    }

    static void SkipLessonAnimation(CardGame game)
    {
        game.Tap("SkipButton");
        game.Host.RunUntil(() => game.Host.Get("RootParam").IsShown);
    }

    /// <summary>Starts a game with a card that can evolve and its materials.</summary>
    static CardGame CreateGameWithRibbons(int count)
    {
        var ribbons = Enumerable.Range(0, count).Select(static _ => Card(Ribbon, level: 1));
        return new([Card(Yukiha, YukihaMaxLevel), .. ribbons]);
    }

    /// <summary>Starts a game with a card that can evolve, and more notes than fit on the screen.</summary>
    static CardGame CreateGameWithManyNotes()
    {
        const int NoteCount = 100;
        var notes = Enumerable.Range(0, NoteCount).Select(static _ => Card(Note, level: 1));
        return new([Card(Yukiha, YukihaMaxLevel), .. notes]);
    }

    static void ShowMaterialsFirst(CardGame game)
    {
        game.Tap("ButtonSort");
        game.Tap("t_sort_synth");
        game.Tap("ButtonSortOk");
    }

    /// <summary>Chooses Yukiha's evolution and waits for the confirmation dialog. Returns the card.</summary>
    static CharacterCardData ChooseEvolution(CardGame game)
    {
        game.Open("CharaEvolution");
        var card = game.TapCard(Yukiha);
        game.Tap("ButtonIdentOk");
        game.Host.RunUntil(() => StartupGame.CanTap("Buttons/Ok"));
        return card;
    }

    /// <summary>
    /// Taps a button that sends a request, then keeps tapping this and other buttons until the response arrives. If the
    /// response gets lost, taps the retry button.
    /// </summary>
    static void TapDuringRequest(CardGame game, string path, bool isResponseLost, string button, params string[] otherButtons)
    {
        if (isResponseLost)
            game.Proxy.Fault = new(path, ReachesServer: true);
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
        if (!isResponseLost)
            return;

        game.Host.RunUntil(() => StartupGame.CanTap("Buttons/Retry"));
        game.Proxy.Fault = null;
        game.Tap("Buttons/Retry");
    }

    static int GetPrice(CardGame game) => int.Parse(game.Host.Text("LabelMoneyLast"), NumberStyles.Number);

    /// <summary>Closes the result and the notice about cleared missions, and checks that the given screen is open.</summary>
    static void CloseResult(CardGame game, string scene)
    {
        // Hold for a second, because a long press must close the result too.
        Vector2 middle = new(Screen.Width / 2f, Screen.Height / 2f);
        game.Host.Drag(middle, middle, OneSecond);
        game.Host.RunFrames(5);
        if (CommonDialog.Instance.IsOpen())
            game.AnswerDialog("Ok");
        game.Host.RunUntil(() => StartupGame.CanTap("ButtonSort"));
        Assert.Equal(scene, Scenes.Active);
    }
}

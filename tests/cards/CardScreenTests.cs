using System.Globalization;
using System.Numerics;
using Velmira.Tests.Startup;

namespace Velmira.Tests.Cards;

/// <summary>The card screens as a player uses them. What a screen promised is what the server did.</summary>
public class CardScreenTests
{
    const string Note = "crd_91_1002", Ribbon = "crd_73_1002";

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_lesson_is_held_once_and_as_promised(bool answerGetsLost)
    {
        using var game = new CardGame("crd_32_0007 30", "crd_11_0007 5", "crd_11_0008 5 locked", Note + " 1");
        game.Open(1, "CharaLesson");
        var pupil = game.TapCard("crd_32_0007");
        game.Tap("RootIdentify/ButtonOk");
        game.TapCard("crd_11_0008");
        game.TapCard(card => card.DeckFlag > 0);
        game.TapCard(card => card == pupil);
        Assert.Empty(CardGame.Grid.ListSelect);
        game.TapCard("crd_11_0007");
        game.TapCard(Note);
        game.Tap("ButtonListOk");
        Assert.False(StartWorld.CanTap("ButtonStartLast"), "A double tap would start the lesson unseen.");
        var (level, luck, price) = (int.Parse(game.Host.Text("LabelLevelToLast")), game.Host.Text("LabelLuckToLast"), Price(game));
        Assert.Equal((30 * 2 * 100, "4"), (price, luck));

        Ask(game, answerGetsLost ? "card/composite" : "", "ButtonStartLast", "ButtonBack", "Buttons/Home");
        game.Tap("SkipButton");
        game.Host.Frames(8);
        game.Host.TapAt(Input.Mouse);
        game.Host.Until(() => game.Host.Get("RootParam").Shown);
        Assert.Equal((pupil.Level.ToString(), luck), (game.Host.Text("RootParam/LabelLevelTo"), game.Host.Text("RootParam/LabelLuckTo")));
        game.Host.Frames(20);
        Assert.True(game.Host.Get("RootParam").Shown && !CommonDialog.Instance.IsOpen(), "A double tap on the way to the result closes it.");
        LeaveResult(game, "CharaLesson");

        game.AssertServerAgrees();
        Assert.True(pupil.Level >= level);
        Assert.Equal(100_000 - price, game.Stored.Resource.ageageCoin);
        Assert.DoesNotContain(CardGame.Grid.ListChara, card => card.CardId == "crd_11_0007");
    }

    [Fact]
    public void A_friend_ticket_stays_with_the_card_and_helps_with_the_friends_pieces()
    {
        const string Ticket = "crd_81_0003";
        using var game = new CardGame("crd_32_0001 30", Ticket + " 1");
        game.Open(1, "CharaLesson");
        var pupil = game.TapCard("crd_32_0001");
        game.Tap("RootIdentify/ButtonOk");
        game.TapCard(Ticket);
        game.Tap("ButtonListOk");
        game.Tap("ButtonStartLast");
        game.Host.Until(() => game.Host.Get("RootIdentifyBondslip").Shown);
        Assert.Equal(10, Bonus("RowAfter") - Bonus("RowBefore"));
        game.Tap("RootIdentifyBondslip/ButtonUse");
        game.Tap("SkipButton");
        game.Host.Until(() => game.Host.Get("RootParam").Shown);
        game.Host.Frames(20);
        LeaveResult(game, "CharaLesson");

        game.AssertServerAgrees();
        Assert.Equal((Ticket, Ticket), (pupil.AttachCardId, game.Stored.Cards.Single(card => card.uid == pupil.Id).attachedCardId));
        Assert.DoesNotContain(game.Stored.Cards, static card => card.cardId == Ticket);

        // Each slot tells "+15%".
        int Bonus(string row) => game.Host.Get(row).Children.Where(static slot => slot.Active).Sum(static slot => int.Parse(slot.Child(0).Get<Label>().Text.Trim('+', '%')));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_evolution_uses_up_its_ribbons_once(bool answerGetsLost)
    {
        using var game = new CardGame(["crd_32_0007 45", .. Enumerable.Repeat(Ribbon + " 1", 5)]);
        game.Open(2, "CharaEvolution");
        var card = game.TapCard("crd_32_0007");
        game.Tap("ButtonIdentOk");
        game.Host.Until(() => StartWorld.CanTap("Buttons/Ok"));
        Assert.StartsWith(card.Name, CommonDialog.Instance.Body.Text);
        Ask(game, answerGetsLost ? "card/evolution" : "", "Buttons/Ok", "Buttons/Cancel", "ButtonCancel");
        if (answerGetsLost)
            game.Tap("SkipButton");
        game.Host.Until(() => game.Host.Get("_main/Root/tap").Shown);
        Assert.Equal(1, game.Host.Get("Dialog").Get<Panel>().Alpha);
        game.Host.Frames(60);
        LeaveResult(game, "CharaEvolution");

        game.AssertServerAgrees();
        Assert.Equal(("crd_33_0007", 1, 1), (card.CardId, card.Level, game.Stored.Cards.Count(left => left.cardId == Ribbon)));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_sale_pays_once_what_it_showed_and_spares_locked_cards_and_teams(bool answerGetsLost)
    {
        using var game = new CardGame("crd_32_0007 45", "crd_11_0007 5", Note + " 1");
        game.Open(3, "CharaList");
        game.TapCard("crd_11_0007");
        game.Tap("ButtonUnlock");
        game.Tap("Status/RootStatus/ButtonBack");
        game.Tap("ButtonBack");
        game.See("CharaMenu");

        // The goat of the tower was the last to take cards.
        SceneCharaSale.UseTower = true;
        game.Open(5, "CharaSale");
        game.TapCard("crd_11_0007");
        game.TapCard(card => card.DeckFlag > 0);
        Assert.Empty(CardGame.Grid.ListSelect);
        game.TapCard("crd_32_0007");
        game.TapCard(Note);
        game.Tap("ButtonSort");
        Assert.False(StartWorld.CanTap("ButtonOk"));
        game.Tap("ButtonSortCancel");
        game.Tap("ButtonOk");
        int price = Price(game);
        game.Tap("ButtonSell");
        Ask(game, answerGetsLost ? "card/sell" : "", "Buttons/Yes", "ButtonSell", "ButtonCancel");
        game.Host.Until(() => StartWorld.CanTap("Buttons/Ok"));
        Assert.StartsWith($"{price:N0}", game.Answer("Ok"));
        Assert.Equal("0", game.Host.Text("LabelMoney"));

        game.AssertServerAgrees();
        Assert.Equal(100_000 + price, game.Stored.Resource.ageageCoin);
        Assert.True(game.Stored.Cards.Single(card => card.cardId == "crd_11_0007").favorite > 0);
    }

    [Fact]
    public void Who_can_hold_no_more_bells_is_told_and_goes_on()
    {
        using var game = new CardGame("crd_32_0007 45");
        SceneCharaSale.UseTower = true;
        NullScene.MoveNextScene("CharaSale");
        game.See("CharaSale");
        game.TapCard("crd_32_0007");
        game.Tap("ButtonOk");
        game.Tap("ButtonSell");
        game.Wire.Fault = new("tower/card_exchange", Answer: $$"""{"statusCode":{{vosk.SystemErrorCode.CARD_SALE_LIMIT_COUNT}}}""");
        game.Tap("Buttons/Yes");
        game.Host.Until(() => StartWorld.CanTap("Buttons/Ok"));
        Assert.Contains("もうもてません", game.Answer("Ok"));
        game.Tap("ButtonBack");
        Assert.NotEmpty(CardGame.Grid.ListSelect);
        game.Tap("ButtonBack");
        game.See("CharaMenu");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_new_team_is_edited_named_and_saved(bool answerGetsLost)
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
        Ask(game, answerGetsLost ? "card/modify_team" : "", "Frame/Buttons/Home", "ButtonBack", "ButtonClear");
        game.See("Home");

        game.AssertServerAgrees();
        var team = game.Stored.Teams[1];
        Assert.Equal(["crd_11_0005", "crd_32_0007"], team.memberUids.Take(2).Select(uid => game.Stored.Cards.Single(card => card.uid == uid).cardId));
        Assert.EndsWith("★", team.name);
        Assert.Equal((2, team.memberUids[0]), (game.Stored.Profile.teamId, game.Stored.Profile.leaderCardUid));
    }

    [Theory]
    [InlineData(1, "CharaLesson")]
    [InlineData(2, "CharaEvolution")]
    [InlineData(4, "CharaBook")]
    [InlineData(5, "CharaSale")]
    public void Quick_taps_open_and_leave_a_screen_once(int button, string scene)
    {
        using var game = new CardGame("crd_32_0007 30");
        game.Open(button, scene);
        game.Tap("Ui/ButtonBack");
        game.Host.Tap("Ui/ButtonBack");
        Assert.Single(game.Host.Played, "SE_CANCEL");
        game.See("CharaMenu");
        game.Host.Played.Clear();
        game.Tap("b_menu_0");
        game.Host.Tap("b_menu_3");
        Assert.Single(game.Host.Played, "SE_OK");
        game.See("CharaTeam");
    }

    /// <summary>
    /// Taps a button that asks the server, and goes on tapping all over the screen until the answer comes. When the answer
    /// gets lost, the player tries again.
    /// </summary>
    static void Ask(CardGame game, string lostPath, string button, params string[] others)
    {
        if (lostPath != "")
            game.Wire.Fault = new(lostPath, Arrives: true);
        game.Host.HoldAnswers = true;
        game.Tap(button);
        string[] targets = [button, .. others];
        for (int i = 0; i < 12; i++)
        {
            string target = targets[i % targets.Length];
            if (StartWorld.CanTap(target))
                game.Host.Tap(target);
            game.Host.Frames();
        }
        game.Host.HoldAnswers = false;
        if (lostPath == "")
            return;
        game.Host.Until(() => StartWorld.CanTap("Buttons/Retry"));
        game.Wire.Fault = null;
        game.Tap("Buttons/Retry");
    }

    static int Price(CardGame game) => int.Parse(game.Host.Text("LabelMoneyLast"), NumberStyles.Number);

    /// <summary>Taps until the screen itself can be used again, and reads about missions on the way.</summary>
    static void LeaveResult(CardGame game, string scene)
    {
        // Slow hands hold for a second.
        Vector2 middle = new(Screen.Width / 2f, Screen.Height / 2f);
        game.Host.Drag(middle, middle, 60);
        game.Host.Frames(5);
        if (CommonDialog.Instance.IsOpen())
            game.Answer("Ok");
        game.Host.Until(() => StartWorld.CanTap("ButtonSort"));
        Assert.Equal(scene, Scenes.Active);
    }
}

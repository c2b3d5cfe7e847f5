using System.Numerics;
using net;
using static Velmira.Tests.Cards.CardGame;

namespace Velmira.Tests.Cards;

/// <summary>Tests the card screens with many cards, and their scrolling, speed and memory allocation.</summary>
public class CardBoxTests
{
    [Fact]
    public void A_thousand_cards_open_and_sort_quickly()
    {
        // Generous limit that only an algorithm with quadratic running time would exceed.
        var maxTime = TimeSpan.FromSeconds(2);
        using var game = new CardGame(CreateThousandCards());
        // The code is compiled when the list is opened for the first time. Don't measure that.
        game.Open("CharaList");
        game.ReturnToMenu();

        TimeSpan openingTime = MeasureCpuTime(() =>
        {
            game.Host.Tap(GetBanner("CharaList"));
            game.WaitForScene("CharaList");
        });
        TimeSpan sortingTime = MeasureCpuTime(static () =>
        {
            for (var order = CharacterList.SortType.NONE; order < CharacterList.SortType.VALUE; order++)
                CardList.SortList(order, upper: true, update_list: true);
        });

        Assert.Equal(game.ServerState.Cards.Count, CardList.ListChara.Count);
        Assert.InRange(openingTime, TimeSpan.Zero, maxTime);
        Assert.InRange(sortingTime, TimeSpan.Zero, maxTime);
    }

    [Fact]
    public void Scrolling_through_loaded_cards_does_not_allocate()
    {
        const int Rows = 200;
        using var game = new CardGame(CreateThousandCards());
        game.Open("CharaList");
        // Each card is loaded when it becomes visible for the first time.
        ScrollDown(game, Rows);

        long allocatedBytes = MeasureAllocation(() => ScrollDown(game, -Rows));

        Assert.Equal(0, allocatedBytes);
    }

    [Fact]
    public void Sorted_list_starts_with_its_first_card()
    {
        using var game = CreateGameWithCards(50);
        game.Open("CharaList");
        float top = CardList.GridCamera.Self.Position.Y;
        ScrollToEnd(game);
        Assert.NotEqual(top, CardList.GridCamera.Self.Position.Y);

        game.Tap("ButtonSort");
        game.Tap("ButtonSortOk");

        Assert.Equal(top, CardList.GridCamera.Self.Position.Y);
    }

    [Theory]
    [InlineData(50)]
    // Only the last row has to be scrolled into view.
    [InlineData(20)]
    public void Last_card_for_sale_can_be_selected_above_the_bottom_bar(int cardCount)
    {
        using var game = CreateGameWithCards(cardCount);
        game.Open("CharaSale");

        ScrollToEnd(game);

        AssertLastCardCanBeSelected(game);
    }

    [Theory]
    [InlineData(50)]
    // These cards fit into the list until the bottom bar appears.
    [InlineData(20)]
    public void Last_material_of_a_lesson_can_be_selected_above_the_bottom_bar(int cardCount)
    {
        using var game = CreateGameWithCards(cardCount);
        game.Open("CharaLesson");
        game.TapFirstCard();
        game.Tap("RootIdentify/ButtonOk");

        ScrollToEnd(game);

        AssertLastCardCanBeSelected(game);
    }

    [Fact]
    public void Idle_card_screens_do_not_allocate()
    {
        using var game = new CardGame();
        foreach (string screen in Screens)
        {
            game.Open(screen);
            AssertIdleScreenDoesNotAllocate(game);
            game.ReturnToMenu();
        }
    }

    [Fact]
    public void Idle_full_screen_view_of_a_card_does_not_allocate()
    {
        using var game = new CardGame();
        game.Open("CharaList");

        game.TapFirstCard();
        AssertIdleScreenDoesNotAllocate(game);

        OpenProfile(game);
        AssertIdleScreenDoesNotAllocate(game);
    }

    [Fact]
    public void Long_presses_switch_from_the_profile_to_the_image_and_back_to_the_stats()
    {
        using var game = new CardGame();
        game.Open("CharaList");
        game.TapFirstCard();
        OpenProfile(game);
        Assert.Equal("profile", GetShownPart());

        LongPress();
        Assert.Equal("image", GetShownPart());

        LongPress();
        Assert.Equal("stats", GetShownPart());

        void LongPress()
        {
            const int OneSecond = 60;
            Vector2 middle = new(Screen.Width / 2f, Screen.Height / 2f);
            game.Host.Drag(middle, middle, OneSecond);
            // Taps are ignored until the image has reached its new size.
            game.Host.RunFrames(OneSecond);
        }

        string GetShownPart()
        {
            if (game.Host.Get("RootStatus").IsShown)
                return "stats";
            return game.Host.Get("RootProfile").IsShown ? "profile" : "image";
        }
    }

    /// <summary>Creates cards with many combinations of rarity, idol and level.</summary>
    static CardInfo[] CreateThousandCards() => [.. Enumerable.Range(0, 1000).Select(static index =>
    {
        int rarityClass = index % 3 + 1;
        int rarityStep = index / 3 % 3 + 1;
        int idol = index % 12 + 1;
        return Card($"crd_{rarityClass}{rarityStep}_{idol:0000}", level: index % 20 + 1);
    })];

    static CardGame CreateGameWithCards(int count) =>
        new([.. Enumerable.Range(0, count).Select(static _ => Card("crd_11_0001", level: 5))]);

    static void OpenProfile(CardGame game) => game.Tap("PanelTexChara/TexChara");

    /// <summary>Returns the CPU time, which, unlike the elapsed time, doesn't depend on how busy the machine is.</summary>
    static TimeSpan MeasureCpuTime(Action action)
    {
        TimeSpan startTime = Environment.CpuUsage.TotalTime;
        action();
        return Environment.CpuUsage.TotalTime - startTime;
    }

    /// <summary>Returns the number of bytes that an action allocates.</summary>
    static long MeasureAllocation(Action action)
    {
        long allocatedBefore = GC.GetAllocatedBytesForCurrentThread();
        action();
        return GC.GetAllocatedBytesForCurrentThread() - allocatedBefore;
    }

    static void AssertIdleScreenDoesNotAllocate(CardGame game)
    {
        const int FiveSeconds = 300;
        // Wait until the screen is completely loaded.
        game.Host.RunFrames(FiveSeconds);

        Assert.Equal(0, MeasureAllocation(() => game.Host.RunFrames(FiveSeconds)));
    }

    /// <summary>Scrolls slowly enough to show every row. A negative number scrolls up.</summary>
    static void ScrollDown(CardGame game, int rows)
    {
        const int Frames = 600;
        var camera = CardList.GridCamera.Self;
        var step = new Vector3(0, -rows * CardList.Grid.CellHeight / Frames, 0);
        for (int i = 0; i < Frames; i++)
        {
            camera.Position += step;
            game.Host.RunFrames();
        }
    }

    static void ScrollToEnd(CardGame game)
    {
        for (int i = 0; i < 8; i++)
            game.Host.Drag(new(300, 400), new(300, 800));
        // Wait until the list has stopped.
        game.Host.RunFrames(120);
    }

    static void AssertLastCardCanBeSelected(CardGame game)
    {
        var lastCard = CardList.ListChara[^1];
        var cell = GetCell(lastCard).Self;

        // Heights relative to the middle of the list
        const int BottomBar = -270, TopBar = 330;
        float cellHeight = cell.WorldPosition.Y - CardList.GridCamera.Self.WorldPosition.Y;
        Assert.InRange(cellHeight, BottomBar, TopBar);

        game.Host.Tap(cell);
        Assert.Equal([lastCard], CardList.ListSelect);
    }
}

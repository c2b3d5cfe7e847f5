using System.Numerics;
using net;
using static Velmira.Tests.Cards.CardGame;

namespace Velmira.Tests.Cards;

public class CardBoxTests
{
    /// <summary>Generous limit that only an algorithm with quadratic running time would exceed.</summary>
    static readonly TimeSpan MaxCpuTime = TimeSpan.FromSeconds(2);

    [Fact]
    public void A_thousand_cards_open_and_sort_quickly()
    {
        using var game = new CardGame(CreateThousandCards());
        // The code is compiled when the list is opened for the first time. Don't measure that.
        game.Open("CharaList");
        game.ReturnToMenu();

        AssertIsQuick(() =>
        {
            game.Host.Tap(GetBanner("CharaList"));
            game.WaitForScene("CharaList");
        });
        Assert.InRange(CardList.ListChara.Count, 1000, 1100);

        AssertIsQuick(static () =>
        {
            for (var order = CharacterList.SortType.NONE; order < CharacterList.SortType.VALUE; order++)
                CardList.SortList(order, upper: true, update_list: true);
        });
    }

    [Fact]
    public void Scrolling_through_loaded_cards_does_not_allocate()
    {
        using var game = new CardGame(CreateThousandCards());
        game.Open("CharaList");

        // Scrolling down loads the cards, and scrolling up shows them again.
        ScrollRows(game, direction: -1);
        AssertDoesNotAllocate(() => ScrollRows(game, direction: 1));
    }

    [Theory]
    [InlineData(50)]
    [InlineData(20)]
    public void Last_card_scrolls_above_the_bottom_bar(int cardCount)
    {
        using var game = new CardGame([.. Enumerable.Range(0, cardCount).Select(static _ => Card("crd_11_0001", level: 5))]);
        game.Open("CharaSale");
        ScrollToLastCardAndTapIt(game);
        game.ReturnToMenu();

        game.Open("CharaLesson");
        game.TapFirstCard();
        game.Tap("RootIdentify/ButtonOk");
        ScrollToLastCardAndTapIt(game);
    }

    [Fact]
    public void Idle_card_screens_do_not_allocate()
    {
        using var game = new CardGame();
        foreach (string screen in Screens)
        {
            game.Open(screen);
            AssertIdleDoesNotAllocate(game);
            game.ReturnToMenu();
        }

        game.Open("CharaList");
        game.TapFirstCard();
        AssertIdleDoesNotAllocate(game);
        OpenProfile(game);
        AssertIdleDoesNotAllocate(game);
    }

    [Fact]
    public void Long_presses_lead_from_the_profile_to_the_image_and_back_to_the_stats()
    {
        using var game = new CardGame();
        game.Open("CharaList");
        game.TapFirstCard();
        game.Host.RunFrames(30);
        OpenProfile(game);
        Assert.Equal("profile", GetShownPart());

        LongPress();
        Assert.Equal("image", GetShownPart());

        LongPress();
        Assert.Equal("stats", GetShownPart());

        void LongPress()
        {
            Vector2 middle = new(Screen.Width / 2f, Screen.Height / 2f);
            game.Host.RunFrames(60);
            game.Host.Drag(middle, middle, frames: 60);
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

    static void OpenProfile(CardGame game) => game.Tap("PanelTexChara/TexChara");

    static void AssertIsQuick(Action action)
    {
        // Unlike the elapsed time, the CPU time doesn't depend on how busy the machine is.
        var startTime = Environment.CpuUsage.TotalTime;
        action();
        Assert.InRange(Environment.CpuUsage.TotalTime - startTime, TimeSpan.Zero, MaxCpuTime);
    }

    static void AssertDoesNotAllocate(Action action)
    {
        long allocatedBefore = GC.GetAllocatedBytesForCurrentThread();
        action();
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - allocatedBefore);
    }

    static void AssertIdleDoesNotAllocate(CardGame game)
    {
        // Wait until the screen is completely loaded.
        game.Host.RunFrames(300);
        AssertDoesNotAllocate(() => game.Host.RunFrames(300));
    }

    static void ScrollToLastCardAndTapIt(CardGame game)
    {
        for (int i = 0; i < 8; i++)
            game.Host.Drag(new(300, 400), new(300, 800));
        game.Host.RunFrames(120);

        // Heights relative to the middle of the list
        const int BottomBar = -270, TopBar = 330;
        var lastCard = CardList.ListChara[^1];
        var cell = GetCell(lastCard).Self;
        float cellHeight = cell.WorldPosition.Y - CardList.GridCamera.Self.WorldPosition.Y;
        Assert.InRange(cellHeight, BottomBar, TopBar);

        game.Host.Tap(cell);
        Assert.Equal([lastCard], CardList.ListSelect);
    }

    static void ScrollRows(CardGame game, int direction)
    {
        const int Frames = 600, RowHeight = 130, RowCount = 200;
        var camera = CardList.GridCamera.Self;
        var step = new Vector3(0, direction * RowHeight * RowCount / Frames, 0);
        for (int i = 0; i < Frames; i++)
        {
            camera.Position += step;
            game.Host.RunFrames();
        }
    }
}

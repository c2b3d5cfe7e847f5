using System.Numerics;

namespace Velmira.Tests.Cards;

public class CardBoxTests
{
    const int ScrollFrames = 600;

    /// <summary>Generous limit that only an algorithm with quadratic running time would exceed.</summary>
    static readonly TimeSpan MaxCpuTime = TimeSpan.FromSeconds(2);

    /// <summary>
    /// CPU time of this process. Unlike the elapsed time, it doesn't depend on how busy the machine is.
    /// </summary>
    static TimeSpan CpuTime => Environment.CpuUsage.TotalTime;

    [Fact]
    public void A_thousand_cards_open_quickly_and_scroll_without_allocating()
    {
        using var game = new CardGame([.. Enumerable.Range(0, 1000).Select(CreateCard)]);
        game.Open(3, "CharaList");
        game.Tap("ButtonBack");
        game.WaitForScene("CharaMenu");
        game.Host.Tap("b_menu_3");
        var startTime = CpuTime;
        game.WaitForScene("CharaList");
        Assert.InRange(CpuTime - startTime, TimeSpan.Zero, MaxCpuTime);
        Assert.InRange(CardGame.CardList.ListChara.Count, 1000, 1100);

        ScrollRows(game, direction: -1);
        long allocatedBefore = GC.GetAllocatedBytesForCurrentThread();
        ScrollRows(game, direction: 1);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - allocatedBefore);

        startTime = CpuTime;
        for (var sortType = CharacterList.SortType.NONE; sortType < CharacterList.SortType.VALUE; sortType++)
            CardGame.CardList.SortList(sortType, upper: true, update_list: true);
        Assert.InRange(CpuTime - startTime, TimeSpan.Zero, MaxCpuTime);
    }

    [Theory]
    [InlineData(50)]
    [InlineData(20)]
    public void Last_card_scrolls_above_the_bottom_bar(int cardCount)
    {
        using var game = new CardGame([.. Enumerable.Repeat("crd_11_0001 5", cardCount)]);
        game.Open(5, "CharaSale");
        ScrollToLastCardAndTapIt(game);
        game.Tap("ButtonBack");
        game.WaitForScene("CharaMenu");
        game.Open(1, "CharaLesson");
        game.Tap("b_cell_0_0_0_idx");
        game.Tap("RootIdentify/ButtonOk");
        ScrollToLastCardAndTapIt(game);
    }

    [Fact]
    public void Idle_card_screens_do_not_allocate()
    {
        using var game = new CardGame();
        string[] screens = ["CharaTeam", "CharaLesson", "CharaEvolution", "CharaList", "CharaBook", "CharaSale"];
        for (int i = 0; i < screens.Length; i++)
        {
            game.Open(i, screens[i]);
            AssertDoesNotAllocate(game);
            game.Tap("ButtonBack");
            game.WaitForScene("CharaMenu");
        }

        game.Open(3, "CharaList");
        game.Tap("b_cell_0_0_0_idx");
        AssertDoesNotAllocate(game);
        game.Tap("PanelTexChara/TexChara");
        AssertDoesNotAllocate(game);
    }

    [Fact]
    public void Long_presses_close_the_profile_and_the_image()
    {
        using var game = new CardGame();
        game.Open(3, "CharaList");
        game.Tap("b_cell_0_0_0_idx");
        game.Host.RunFrames(30);
        game.Tap("PanelTexChara/TexChara");
        Assert.False(game.Host.Get("RootStatus").IsShown);
        for (int i = 0; i < 2; i++)
        {
            game.Host.RunFrames(60);
            game.Host.Drag(new(320, 568), new(320, 568), 60);
        }

        Assert.True(game.Host.Get("RootStatus").IsShown);
    }

    /// <summary>Returns a card for <see cref="CardGame"/>. Its rarity, idol and level depend on the index.</summary>
    static string CreateCard(int index)
    {
        int rarityClass = index % 3 + 1;
        int rarityStep = index / 3 % 3 + 1;
        int idol = index % 12 + 1;
        int level = index % 20 + 1;
        return $"crd_{rarityClass}{rarityStep}_{idol:0000} {level}";
    }

    static void AssertDoesNotAllocate(CardGame game)
    {
        game.Host.RunFrames(300);
        long allocatedBefore = GC.GetAllocatedBytesForCurrentThread();
        game.Host.RunFrames(300);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - allocatedBefore);
    }

    static void ScrollToLastCardAndTapIt(CardGame game)
    {
        for (int i = 0; i < 8; i++)
            game.Host.Drag(new(300, 400), new(300, 800));
        game.Host.RunFrames(120);
        var lastCard = CardGame.CardList.ListChara[^1];
        var cell = CardGame.GetCell(lastCard).Self;
        float screenY = cell.WorldPosition.Y - CardGame.CardList.GridCamera.Self.WorldPosition.Y;
        Assert.InRange(screenY, -270, 330);
        game.Host.Tap(cell);
        Assert.Equal([lastCard], CardGame.CardList.ListSelect);
    }

    static void ScrollRows(CardGame game, int direction)
    {
        const int RowHeight = 130;
        const int RowCount = 200;
        var camera = CardGame.CardList.GridCamera.Self;
        var step = new Vector3(0, direction * RowHeight * RowCount / ScrollFrames, 0);
        for (int i = 0; i < ScrollFrames; i++)
        {
            camera.Position += step;
            game.Host.RunFrames();
        }
    }
}

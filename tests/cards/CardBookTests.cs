namespace Velmira.Tests.Cards;

public sealed class CardBookTests : IDisposable
{
    readonly CardWorld world = new();

    public void Dispose() => world.Dispose();

    [Fact]
    public void Card_book_shows_the_highest_owned_form_of_each_group()
    {
        CardWorld.SetCards([]);
        CardWorld.Store.CardHistory.AddRange(["crd_01_0002", "crd_07_0002", "crd_01_0004", "crd_07_1000"]);
        Scenes.Load("TestSystem");
        world.Host.RunFrames(2);
        Scenes.Load("CharaBook");
        world.Host.RunFrames(60);
        Assert.Equal("3/11", world.Host.Text("LabelCount"));

        var book = SceneObject.Find<SceneCharaBook>();
        const int SlotCount = 11;
        var shownCards = new List<string>();
        for (int slot = 0; slot < SlotCount; slot++)
        {
            book.OpenStatus(slot);
            if (book.Status.Self.Active)
            {
                shownCards.Add($"{slot} {book.Status.Chara.CardId}");
                book.CloseStatus();
            }
        }

        Assert.Equal(["1 crd_07_0002", "3 crd_01_0004", "10 crd_07_1000"], shownCards);

        book.OpenStatus(10);
        book.OpenStatusNext();
        Assert.Equal("crd_07_0002", book.Status.Chara.CardId);
    }
}

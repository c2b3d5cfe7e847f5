using static Velmira.Tests.Cards.CardWorld;

namespace Velmira.Tests.Cards;

public sealed class CardBookTests : IDisposable
{
    readonly CardWorld world = new();

    public void Dispose() => world.Dispose();

    [Fact]
    public void Card_book_shows_the_highest_owned_form_of_each_card()
    {
        SceneCharaBook book = OpenBook(Beni, BeniSR, Dana, BenisTicket);

        // There is a slot for each of the nine idols, one for the note and one for the friend ticket.
        string[] expectedCards = [Empty, BeniSR, Empty, Dana, Empty, Empty, Empty, Empty, Empty, Empty, BenisTicket];
        Assert.Equal(expectedCards, Enumerable.Range(0, expectedCards.Length).Select(GetCardInSlot));
        Assert.Equal("3/11", world.Host.Text("LabelCount"));

        string GetCardInSlot(int slot)
        {
            book.OpenStatus(slot);
            if (!book.Status.Self.Active)
                return Empty;

            book.CloseStatus();
            return book.Status.Chara.CardId;
        }
    }

    [Fact]
    public void First_card_follows_after_the_last()
    {
        // The player has only two cards, but every idol has a slot: Aya, Beni, Chie, Dana and so on.
        const int DanasSlot = 3;
        SceneCharaBook book = OpenBook(Beni, Dana);
        book.OpenStatus(DanasSlot);
        Assert.Equal(Dana, book.Status.Chara.CardId);

        book.OpenStatusNext();

        Assert.Equal(Beni, book.Status.Chara.CardId);
    }

    /// <summary>Opens the card book of a player who has owned these cards.</summary>
    SceneCharaBook OpenBook(params string[] cards)
    {
        SetCards([]);
        Store.CardHistory.AddRange(cards);
        world.LoadSharedObjects();
        Scenes.Load("CharaBook");
        world.Host.RunFrames(60);
        return SceneObject.Find<SceneCharaBook>();
    }
}

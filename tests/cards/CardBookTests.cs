namespace Velmira.Tests.Cards;

public sealed class CardBookTests : IDisposable
{
    readonly CardWorld world = new();

    public void Dispose() => world.Dispose();

    [Fact]
    public void The_book_has_a_place_for_each_group_and_shows_the_highest_form_ever_owned()
    {
        CardWorld.Own([]);
        CardWorld.Store.CardHistory.AddRange(["crd_01_0002", "crd_07_0002", "crd_01_0004", "crd_07_1000"]);
        Scenes.Load("TestSystem");
        world.Host.Frames(2);
        Scenes.Load("CharaBook");
        world.Host.Frames(60);
        Assert.Equal("3/11", world.Host.Text("LabelCount"));

        var book = SceneObject.Find<SceneCharaBook>();
        var seen = new List<string>();
        for (int place = 0; place < 11; place++)
        {
            book.OpenStatus(place);
            if (book.Status.Self.Active)
            {
                seen.Add($"{place} {book.Status.Chara.CardId}");
                book.CloseStatus();
            }
        }
        Assert.Equal(["1 crd_07_0002", "3 crd_01_0004", "10 crd_07_1000"], seen);

        book.OpenStatus(10);
        book.OpenStatusNext();
        Assert.Equal("crd_07_0002", book.Status.Chara.CardId);
    }
}

using System.Numerics;
using net;
using Velmira.Server;
using Velmira.Tests.Home;
using static Velmira.FriendMain.ExecModeT;

namespace Velmira.Tests.Play;

public class ListTests
{
    /// <summary>Half the height of the tallest row, in pixels.</summary>
    const float MaxHalfRowHeight = 220;

    /// <summary>Scenes with long lists, and the buttons that open the list.</summary>
    static readonly (string Scene, string[] Buttons)[] Lists =
    [
        ("FriendWelcome", []), ("Present", []), ("News", []), ("Gallery", []), ("SoundCollection", []), ("Vote", []),
        ("TowerMain", ["ButtonYagiShop", "ExchangeItem"]), ("Shop", ["MenuRoot/Sets"]), ("GachaMenu", []), ("CharaList", []),
        ("ScenarioSelect", []), ("HowToPlay", []),
    ];

    [Fact]
    public void Every_list_scrolls_exactly_to_its_last_row()
    {
        using var game = new HomeGame(FillLists);
        foreach (var (scene, buttons) in Lists)
        {
            game.Open(scene);
            foreach (string button in buttons)
                game.Tap(button);
            game.Host.RunFrames(90);

            AssertScrollsToEnd(game.Host, scene);
        }
    }

    [Fact]
    public void Friend_lists_scroll_exactly_to_their_last_row()
    {
        using var game = new HomeGame(FillLists);
        foreach (var mode in (FriendMain.ExecModeT[])[Hello, Petition, Request, Goodbye])
        {
            OpenFriendList(game, mode);

            AssertScrollsToEnd(game.Host, $"{mode}");
        }
    }

    [Fact]
    public void Friend_list_scrolls_exactly_to_its_last_row_after_a_friend_is_removed()
    {
        using var game = new HomeGame(FillLists);
        OpenFriendList(game, Goodbye);
        AssertScrollsToEnd(game.Host, "all friends");

        game.Host.Tap(FindList()!.Content.Children[^1].FindChild("Buttons/Goodbye"));
        game.AnswerDialog("Yes");
        game.AnswerDialog("Ok");
        game.Host.RunFrames(30);

        AssertScrollsToEnd(game.Host, "remaining friends");
    }

    static void OpenFriendList(HomeGame game, FriendMain.ExecModeT mode)
    {
        FriendMain.ExecMode = mode;
        game.Open("FriendMenu");
        game.Open("FriendSelect");
    }

    /// <summary>Adds friends, presents and cards, so that the lists are longer than the screen.</summary>
    static void FillLists(PlayerState state)
    {
        int bot = 10;
        foreach (var relation in new[] { FriendState.Friends, FriendState.Sent, FriendState.Received })
        {
            for (int i = 0; i < 8; i++)
            {
                // Bots respond to requests after some time, so set a date in the future.
                state.Friends[++bot] = new() { State = relation, StateChangedAt = int.MaxValue };
            }
        }

        string card = state.Cards[0].cardId;
        for (int i = 0; i < 12; i++)
        {
            state.Presents.Add(new()
            {
                presentId = ++state.LastPresentId, itemType = ItemKind.Card, itemId = card, count = 1, title = "", message = "", receiveTime = 1,
            });
        }

        for (int i = 0; i < 40; i++)
            state.Cards.Add(new() { uid = ++state.LastCardUid, cardId = card, level = 1 });
    }

    /// <summary>Returns the visible list, or null if there is none.</summary>
    static DragCamera? FindList()
    {
        DrawList.Refresh();
        var lists = DrawList.Cameras.Select(static camera => camera.Get<DragCamera>());
        return lists.SingleOrDefault(static list => list != null && list.Self.IsShown && list.Content.IsShown);
    }

    /// <summary>
    /// Scrolls the visible list to its end, with the mouse wheel and by touch. Both must stop with the last row at the
    /// bottom.
    /// </summary>
    static void AssertScrollsToEnd(TestHost host, string listName)
    {
        const float WholeList = 99;
        host.RunUntil(static () => FindList() != null);
        DragCamera list = FindList()!;
        var camera = list.Get<UiCamera>();
        var area = camera.Area;
        var middle = new Vector2(area.X + (area.Width / 2), area.Y + (area.Height / 2));

        float top = list.Self.Position.Y;
        float end = TurnWheel(-WholeList);
        Assert.True(end < top, $"{listName}: the mouse wheel scrolls from {top} to {end}, which is not further down.");
        float newTop = TurnWheel(WholeList);
        Assert.True(Math.Abs(newTop - top) < 20, $"{listName}: the mouse wheel scrolls back to {newTop}, not {top}.");

        float draggedEnd = DragToEnd();
        Assert.True(Math.Abs(draggedEnd - end) < 1, $"{listName}: dragging scrolls to {draggedEnd}, the mouse wheel to {end}.");

        // The vote's list has no grid. Its rows are in the last child.
        var rows = list.Content.GetInChildren<Grid>() is { } grid ? grid.Self : list.Content.Children[^1];
        float lastRowY = rows.Children.Where(static row => row.Active).Min(static row => row.WorldPosition.Y);
        float bottomY = camera.ToWorld(new(0, area.Y)).Y;
        float distance = lastRowY - bottomY;
        Assert.True(distance is > 0 and < MaxHalfRowHeight, $"{listName}: the middle of the last row is {distance} pixels above the bottom.");

        // Both return the new position of the list.
        float TurnWheel(float notches)
        {
            Input.Enqueue(new InputEvent(InputKind.Move, 0, middle));
            Input.Enqueue(new InputEvent(InputKind.Wheel, 0, new Vector2(0, notches)));
            host.RunFrames(60);
            return list.Self.Position.Y;
        }

        float DragToEnd()
        {
            float previous;
            do
            {
                previous = list.Self.Position.Y;
                host.Drag(middle, middle + new Vector2(0, area.Height * 0.4f));
                host.RunFrames(60);
            }
            while (list.Self.Position.Y != previous);
            return previous;
        }
    }
}

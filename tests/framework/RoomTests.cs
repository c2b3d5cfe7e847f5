using static Velmira.kx_NetworkUserData;

namespace Velmira.Tests.Framework;

public class RoomTests
{
    [Fact]
    public void Experience_raises_level_and_hit_points()
    {
        using var host = new TestHost("TestSystem");
        Init();
        Assert.Equal(0, AddExp(99));
        Assert.Equal(2, AddExp(201));
        Assert.Equal((3, 40, 140, 140), (m_main.level, m_main.exp, m_main.hp, m_mine.hp_max));
    }

    [Fact]
    public void Players_can_sit_swap_slots_and_leave()
    {
        using var host = new TestHost("TestSystem");
        Init();
        m_room.seat_reserve = 5;
        Assert.True(SetSeatUser(0, "あかり", 3, 90, 140, 5, true, 7, false));
        Assert.False(SetSeatUser(0, "みなと", 1, 100, 100, 6, true, 7, false));
        Assert.Equal((5, -1, 0), (m_mine.seat, m_room.seat_reserve, m_room.seat_user[5]));

        FillSeatAi(5, 0);
        Assert.Equal([1, 2, 3, 4, 5, 0, 6, 7], m_room.seat_user);
        Assert.Equal(("AI 7", 150), (m_personal[7].name, m_personal[7].hp_max));

        Assert.True(ChangePersonal(0, 7));
        Assert.Equal(("AI 7", "あかり", 7, 0), (m_personal[0].name, m_personal[7].name, m_room.seat_user[5], m_room.seat_user[7]));
        Assert.False(ChangePersonal(0, 8));

        m_personal[3].DisconnectNetwork();
        Assert.Equal(5, ResetSeat(true));
        Assert.Equal([2], m_room.seat_user.Select((user, seat) => (user, seat)).Where(s => s.user >= 0).Select(s => s.seat));
        Assert.True(LeaveSeatUser(2));
        Assert.False(LeaveSeatUser(2));

        SetSeatUser(1, "あかり", 1, 100, 100, 0, true, 0, true);
        SetSeatUser(2, "みなと", 1, 100, 100, 1, true, 0, true);
        Assert.True(CopyPersonal(1, 2) && CopyPersonal(2, 2));
        Assert.Equal(("あかり", 2, -1), (m_personal[2].name, m_room.seat_user[0], m_room.seat_user[1]));

        SetSeatUser(2, "あかり", 1, 100, 100, 4, true, 0, true);
        ResetSeat(true);
        Assert.DoesNotContain(2, m_room.seat_user);
    }

    [Fact]
    public void Message_and_action_are_returned_once()
    {
        using var host = new TestHost("TestSystem");
        Init();
        var listener = new SceneObject("Table").Add<EventListener>();
        SetEventObject(listener.Self);
        m_personal[1].SetAction(4, 0);
        m_personal[1].SetMessage("hello");
        Assert.Equal((1, 4, 0), (listener.CallCount, m_personal[1].TakeAction(), m_personal[1].TakeAction()));
        Assert.Equal(("hello", null), (m_personal[1].TakeMessage(), m_personal[1].TakeMessage()));
    }

    public class EventListener : Component
    {
        public int CallCount;

        public void UpdateEventAction() => CallCount++;
    }
}

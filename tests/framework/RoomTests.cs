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
        Assert.Equal((3, 40), (m_main.level, m_main.exp));
        Assert.Equal((140, 140), (m_main.hp, m_mine.hp_max));
    }

    [Fact]
    public void Player_gets_the_reserved_seat()
    {
        using var host = new TestHost("TestSystem");
        Init();
        m_room.seat_reserve = 5;
        Assert.True(TakeSeat(slot: 0, "あかり", seat: 5));
        Assert.Equal(0, m_room.seat_user[5]);
        Assert.Equal(5, m_mine.seat);
        Assert.Equal(-1, m_room.seat_reserve);

        // The player in this slot already has a seat.
        Assert.False(TakeSeat(slot: 0, "みなと", seat: 6));
    }

    [Fact]
    public void AI_players_fill_the_empty_seats()
    {
        using var host = new TestHost("TestSystem");
        FillRoom();
        Assert.Equal([1, 2, 3, 4, 5, 0, 6, 7], m_room.seat_user);
        Assert.Equal(("AI 7", 150), (m_personal[7].name, m_personal[7].hp_max));
    }

    [Fact]
    public void Players_can_swap_slots()
    {
        using var host = new TestHost("TestSystem");
        FillRoom();
        Assert.True(ChangePersonal(0, 7));
        Assert.Equal(("AI 7", "あかり"), (m_personal[0].name, m_personal[7].name));
        Assert.Equal((7, 0), (m_room.seat_user[5], m_room.seat_user[7]));
        Assert.False(ChangePersonal(0, 8));
    }

    [Fact]
    public void Players_who_have_left_keep_their_seats_in_a_reset()
    {
        using var host = new TestHost("TestSystem");
        FillRoom();
        m_personal[3].DisconnectNetwork();
        Assert.Equal(5, ResetSeat(check_dis: true));
        Assert.Equal([-1, -1, 3, -1, -1, -1, -1, -1], m_room.seat_user);
        Assert.True(LeaveSeatUser(2));
        Assert.False(LeaveSeatUser(2));
    }

    [Fact]
    public void Copied_player_takes_over_the_seat()
    {
        using var host = new TestHost("TestSystem");
        Init();
        TakeSeat(slot: 1, "あかり", seat: 0);
        TakeSeat(slot: 2, "みなと", seat: 1);
        Assert.True(CopyPersonal(1, 2));
        Assert.True(CopyPersonal(2, 2));
        Assert.Equal("あかり", m_personal[2].name);
        Assert.Equal((2, -1), (m_room.seat_user[0], m_room.seat_user[1]));

        // Give the player a second seat. A reset must clear both.
        TakeSeat(slot: 2, "あかり", seat: 4, isForced: true);
        ResetSeat(check_dis: true);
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
        Assert.Equal(1, listener.CallCount);
        Assert.Equal(4, m_personal[1].TakeAction());
        Assert.Equal(0, m_personal[1].TakeAction());
        Assert.Equal("hello", m_personal[1].TakeMessage());
        Assert.Null(m_personal[1].TakeMessage());
    }

    /// <summary>Gives this player seat 5 and fills the other seats with AI players.</summary>
    static void FillRoom()
    {
        Init();
        m_room.seat_reserve = 5;
        TakeSeat(slot: 0, "あかり", seat: 5);
        FillSeatAi(level: 5, param: 0);
    }

    static bool TakeSeat(int slot, string name, int seat, bool isForced = false) =>
        SetSeatUser(slot, name, level: 1, hp: 100, hp_max: 100, seat, net_enable: true, rand: 0, isForced);

    public class EventListener : Component
    {
        public int CallCount;

        public void UpdateEventAction() => CallCount++;
    }
}

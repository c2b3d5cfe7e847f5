using static Velmira.kx_NetworkUserData;

namespace Velmira.Tests.Framework;

public sealed class RoomTests : IDisposable
{
    /// <summary>Value for "no player" in a seat and for "no seat" of a player.</summary>
    const int None = -1;

    const int OwnSlot = 0, OwnSeat = 5;

    readonly TestHost host = new("TestSystem");

    public RoomTests() => Init();

    public void Dispose() => host.Dispose();

    [Fact]
    public void Player_reaches_the_next_level_with_the_last_missing_point()
    {
        const int ExpForLevel2 = 100;

        int levelsGained = AddExp(ExpForLevel2 - 1);
        Assert.Equal(0, levelsGained);

        levelsGained = AddExp(1);
        Assert.Equal(1, levelsGained);
    }

    [Fact]
    public void Experience_can_raise_several_levels_and_the_hit_points()
    {
        const int ExpForLevel2 = 100, ExpForLevel3 = 160, RemainingExp = 40, HitPointsAtLevel3 = 140;
        var (profile, playerInRoom) = (m_main, m_mine);

        int levelsGained = AddExp(ExpForLevel2 + ExpForLevel3 + RemainingExp);

        Assert.Equal(2, levelsGained);
        Assert.Equal(3, profile.level);
        Assert.Equal(RemainingExp, profile.exp);
        Assert.Equal(HitPointsAtLevel3, profile.hp);
        Assert.Equal(HitPointsAtLevel3, playerInRoom.hp_max);
    }

    [Fact]
    public void Player_gets_the_reserved_seat()
    {
        m_room.seat_reserve = OwnSeat;

        Assert.True(TakeSeat(OwnSlot, "あかり", OwnSeat));

        Assert.Equal(OwnSlot, m_room.seat_user[OwnSeat]);
        Assert.Equal(OwnSeat, m_mine.seat);
        Assert.Equal(None, m_room.seat_reserve);
    }

    [Fact]
    public void Taken_slot_cannot_be_used_by_another_player()
    {
        TakeSeat(slot: 0, "あかり", seat: 5);
        Assert.False(TakeSeat(slot: 0, "みなと", seat: 6));
    }

    [Fact]
    public void AI_players_fill_the_empty_seats()
    {
        const int AiLevel = 5;

        FillRoom(AiLevel);

        // Lists the player slot for each seat. The local player is in seat 5.
        Assert.Equal([1, 2, 3, 4, 5, OwnSlot, 6, 7], m_room.seat_user);
        Assert.Equal("AI 7", m_personal[7].name);
        Assert.Equal(100 + 10 * AiLevel, m_personal[7].hp_max);
    }

    [Fact]
    public void Players_can_swap_slots_and_keep_their_seats()
    {
        const int AiSlot = 7, AiSeat = 7;
        FillRoom();

        Assert.True(ChangePersonal(OwnSlot, AiSlot));

        Assert.Equal("AI 7", m_personal[OwnSlot].name);
        Assert.Equal("あかり", m_personal[AiSlot].name);
        Assert.Equal(AiSlot, m_room.seat_user[OwnSeat]);
        Assert.Equal(OwnSlot, m_room.seat_user[AiSeat]);
    }

    [Fact]
    public void Player_cannot_move_to_an_unknown_slot()
    {
        const int UnknownSlot = USER_LIMIT;
        FillRoom();
        Assert.False(ChangePersonal(OwnSlot, UnknownSlot));
    }

    [Fact]
    public void Players_who_have_left_keep_their_seats_in_a_reset()
    {
        const int LeftSlot = 3;
        FillRoom();
        m_personal[LeftSlot].DisconnectNetwork();

        int previousOwnSeat = ResetSeat(check_dis: true);

        Assert.Equal(OwnSeat, previousOwnSeat);
        // The player in slot 3 has seat 2.
        Assert.Equal([None, None, LeftSlot, None, None, None, None, None], m_room.seat_user);
    }

    [Fact]
    public void Empty_seat_cannot_be_left()
    {
        FillRoom();

        Assert.True(LeaveSeatUser(OwnSeat));
        Assert.False(LeaveSeatUser(OwnSeat));
    }

    [Fact]
    public void Player_moved_to_a_taken_slot_replaces_the_player_there()
    {
        TakeSeat(slot: 1, "あかり", seat: 0);
        TakeSeat(slot: 2, "みなと", seat: 1);

        Assert.True(CopyPersonal(origin: 1, target: 2));
        // A move to the player's own slot changes nothing.
        Assert.True(CopyPersonal(origin: 2, target: 2));

        Assert.Equal("あかり", m_personal[2].name);
        Assert.Equal(2, m_room.seat_user[0]);
        Assert.Equal(None, m_room.seat_user[1]);
    }

    [Fact]
    public void Reset_clears_all_seats_of_a_player_who_has_two()
    {
        TakeSeat(slot: 2, "あかり", seat: 0);
        TakeSeat(slot: 2, "あかり", seat: 4, isForced: true);

        // Only players who have left would keep their seats.
        ResetSeat(check_dis: true);

        Assert.DoesNotContain(2, m_room.seat_user);
    }

    [Fact]
    public void Action_is_reported_to_the_event_object_and_returned_once()
    {
        const int Action = 4, NoAction = 0;
        var listener = new SceneObject("Table").Add<EventListener>();
        SetEventObject(listener.Self);

        m_personal[1].SetAction(Action, 0);

        Assert.Equal(1, listener.CallCount);
        Assert.Equal(Action, m_personal[1].TakeAction());
        Assert.Equal(NoAction, m_personal[1].TakeAction());
    }

    [Fact]
    public void Message_is_returned_once()
    {
        m_personal[1].SetMessage("hello");

        Assert.Equal("hello", m_personal[1].TakeMessage());
        Assert.Null(m_personal[1].TakeMessage());
    }

    /// <summary>Gives the local player a seat and fills the others with AI players.</summary>
    static void FillRoom(int aiLevel = 1)
    {
        m_room.seat_reserve = OwnSeat;
        TakeSeat(OwnSlot, "あかり", OwnSeat);
        FillSeatAi(aiLevel, param: 0);
    }

    static bool TakeSeat(int slot, string name, int seat, bool isForced = false) =>
        SetSeatUser(slot, name, level: 1, hp: 100, hp_max: 100, seat, net_enable: true, rand: 0, isForced);

    public class EventListener : Component
    {
        public int CallCount;

        public void UpdateEventAction() => CallCount++;
    }
}

using static Velmira.kx_NetworkUserData;

namespace Velmira;

/// <summary>The hall: the scene where the players of a room take seats at a table.</summary>
public class NetworkHallMain : Component
{
    protected override void OnStart() => kx_uo.FadeIn();

    protected override void OnFrame()
    {
        if (DeveloperGui.Button(new Rect(420, 100, 180, 50), "Leave"))
            kx_SyncBase.Disconnect();

        for (int seat = 0; seat < SEAT_LIMIT; seat++)
        {
            int user = m_room.seat_user[seat];
            string name = user < 0 ? "-" : m_personal[user].name;
            bool isClicked = DeveloperGui.Button(new Rect(120, 250 + seat * 80, 400, 60), $"Seat {seat + 1} : {name}");
            // During a host migration, seat changes wouldn't reach the other players.
            if (isClicked && !kx_SyncBase.IsGameStop())
                ToggleSeat(seat);
        }
    }

    static void ToggleSeat(int seat)
    {
        bool isFree = m_room.seat_user[seat] < 0;
        if (isFree)
            kx_SyncBase.ReserveSeat(seat, param: 0);
        else if (seat == m_mine.seat)
            kx_SyncBase.CallSendStandUp(seat);
    }
}

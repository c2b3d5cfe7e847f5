using System.Numerics;
using static Velmira.kx_NetworkUserData;

namespace Velmira;

/// <summary>Syncs a multiplayer game across all machines in a room.</summary>
public class kx_SyncGame : kx_SyncBase
{
    public static void CallSendGamePhase(int phase, int param = 0, int seed = 0) =>
        RemoteCalls.CallAll(nameof(SendGamePhase), phase, param, seed);

    public static void CallSendGameAction(int num, int action, int param, Vector3 pos) =>
        RemoteCalls.CallAll(nameof(SendGameAction), num, action, param, pos);

    public static void CallSendGameActionSelf(int action, int param, Vector3 pos = default) =>
        CallSendGameAction(m_mine.net.user, action, param, pos);

    public static void CallSendTime(float time) => RemoteCalls.CallAll(nameof(SendTime), time);

    public static void CallSendMessage(int num, string msg)
    {
        if (IsValidSlot(num))
            m_personal[num].LastMessage = msg;
        RemoteCalls.CallOthers(nameof(SendMessage), num, msg);
    }

    public static void CallSendMessageAll(int num, string msg) => RemoteCalls.CallAll(nameof(SendMessage), num, msg);

    [RemoteCall(Caller.Host)]
    internal static void SendGamePhase(int phase, int param, int seed)
    {
        m_room.phase = phase;
        m_room.param = param;
        m_room.rand_seed = seed;
    }

    [RemoteCall(Caller.Player)]
    internal static void SendGameAction(int num, int action, int param, Vector3 pos)
    {
        if (IsValidSlot(num))
            m_personal[num].SetAction(action, param, pos);
    }

    [RemoteCall(Caller.Host)]
    static void SendTime(float time) => m_room.SetTime(time);

    [RemoteCall(Caller.Player)]
    internal static void SendMessage(int num, string msg)
    {
        if (IsValidSlot(num))
            m_personal[num].SetMessage(msg);
    }
}

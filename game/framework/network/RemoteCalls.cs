using System.Numerics;
using System.Reflection;
using LiteNetLib.Utils;

namespace Velmira;

/// <summary>
/// Calls methods on all machines in a room. Guests send their calls to the host, which checks them and forwards them to
/// everyone, including the sender. This way, all machines process them in the same order.
/// </summary>
static class RemoteCalls
{
    const int MaxTextLength = 256;

    static readonly Dictionary<string, (MethodInfo Method, Caller Caller, Type[] ParameterTypes)> Methods = FindMethods(
        typeof(kx_NetworkLevelLoad), typeof(kx_SyncBase), typeof(kx_SyncGame));

    internal static void CallAll(string name, params object[] arguments) => Call(name, excludeSender: false, arguments);

    internal static void CallOthers(string name, params object[] arguments) => Call(name, excludeSender: true, arguments);

    /// <summary>Calls a method on one guest. Can only be used by the host.</summary>
    internal static void CallGuest(string guest, string name, params object[] arguments) =>
        PeerNetwork.Send(Serialize(name, excludeSender: false, arguments), to: guest);

    /// <summary>Runs a received call. The host also checks the call and forwards it.</summary>
    internal static void Receive(string sender, NetDataReader data)
    {
        string name = data.GetString(MaxTextLength);
        bool excludeSender = data.GetBool();
        if (!Methods.TryGetValue(name, out var call))
            throw new FormatException($"Unknown remote call \"{name}\"");

        object[] arguments = Array.ConvertAll(call.ParameterTypes, type => ReadValue(type, data));
        if (PeerNetwork.Type == PeerType.Server)
        {
            if (!IsAllowed(sender, call.Caller, arguments))
                return;

            string? excludedGuest = excludeSender ? sender : null;
            PeerNetwork.Send(Serialize(name, excludeSender, arguments), except: excludedGuest);
        }

        call.Method.Invoke(null, arguments);
    }

    static void Call(string name, bool excludeSender, object[] arguments)
    {
        bool isGuest = PeerNetwork.Type == PeerType.Client;
        if (isGuest && Methods[name].Caller == Caller.Host)
            return;

        PeerNetwork.Send(Serialize(name, excludeSender, arguments));
        bool isSentBackByHost = isGuest;
        if (!excludeSender && !isSentBackByHost)
            Methods[name].Method.Invoke(null, arguments);
    }

    static bool IsAllowed(string guest, Caller allowedCaller, object[] arguments)
    {
        var player = kx_NetworkUserData.GetPersonal(guest);
        if (player == null || allowedCaller == Caller.Host)
            return false;

        int ownSlot = player.net.user;
        int ownSeat = Array.IndexOf(kx_NetworkUserData.m_room.seat_user, ownSlot);
        int claimedSlotOrSeat = (int)arguments[0];
        int ownSlotOrSeat = allowedCaller == Caller.Seated ? ownSeat : ownSlot;
        return claimedSlotOrSeat == ownSlotOrSeat;
    }

    static NetDataWriter Serialize(string name, bool excludeSender, object[] arguments)
    {
        var data = new NetDataWriter();
        data.Put(name);
        data.Put(excludeSender);

        foreach (object value in arguments)
        {
            switch (value)
            {
                case int number: data.Put(number); break;
                case float number: data.Put(number); break;
                case bool flag: data.Put(flag); break;
                case string text: data.Put(Truncate(text)); break;
                case Vector3 vector:
                    data.Put(vector.X);
                    data.Put(vector.Y);
                    data.Put(vector.Z);
                    break;
                default: throw new ArgumentException($"{name}: can't send arguments of type {value.GetType().Name}");
            }
        }

        return data;
    }

    /// <summary>Truncates long text without splitting a surrogate pair.</summary>
    static string Truncate(string text)
    {
        if (text.Length <= MaxTextLength)
            return text;
        bool splitsPair = char.IsHighSurrogate(text[MaxTextLength - 1]);
        int length = splitsPair ? MaxTextLength - 1 : MaxTextLength;
        return text[..length];
    }

    static object ReadValue(Type type, NetDataReader data)
    {
        if (type == typeof(int))
            return data.GetInt();
        if (type == typeof(float))
            return RequireFinite(data.GetFloat());
        if (type == typeof(bool))
            return data.GetBool();
        if (type == typeof(string))
            return data.GetString(MaxTextLength);
        return new Vector3(RequireFinite(data.GetFloat()), RequireFinite(data.GetFloat()), RequireFinite(data.GetFloat()));
    }

    static float RequireFinite(float number) =>
        float.IsFinite(number) ? number : throw new FormatException("Received a number that isn't finite");

    static Dictionary<string, (MethodInfo, Caller, Type[])> FindMethods(params Type[] classes)
    {
        const BindingFlags OwnStaticMethods = BindingFlags.Static | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        var found = new Dictionary<string, (MethodInfo, Caller, Type[])>();
        foreach (var method in classes.SelectMany(static type => type.GetMethods(OwnStaticMethods)))
        {
            var attribute = method.GetCustomAttribute<RemoteCallAttribute>();
            if (attribute == null)
                continue;

            Type[] types = [.. method.GetParameters().Select(static parameter => parameter.ParameterType)];
            found.Add(method.Name, (method, attribute.Caller, types));
        }

        return found;
    }
}

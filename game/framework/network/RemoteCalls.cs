using System.Numerics;
using System.Reflection;
using LiteNetLib.Utils;

namespace Velmira;

/// <summary>
/// Runs methods on all machines of a room. A guest's call goes to the host, who checks it and hands it on to everybody,
/// also back to the guest: so all see everything in the same order.
/// </summary>
static class RemoteCalls
{
    const int MaxTextLength = 256;

    static readonly Dictionary<string, (MethodInfo Method, Caller Caller, Type[] Types)> Methods = FindMethods(
        typeof(kx_NetworkLevelLoad), typeof(kx_SyncBase), typeof(kx_SyncGame));

    internal static void ToAll(string name, params object[] arguments) => Call(name, false, arguments);

    internal static void ToOthers(string name, params object[] arguments) => Call(name, true, arguments);

    /// <summary>From the host to one guest.</summary>
    internal static void To(string guest, string name, params object[] arguments) => PeerNetwork.Send(Serialize(name, false, arguments), to: guest);

    internal static void Receive(string sender, NetDataReader data)
    {
        string name = data.GetString(MaxTextLength);
        bool toOthers = data.GetBool();
        if (!Methods.TryGetValue(name, out var call))
            throw new FormatException($"There is no call \"{name}\"");
        object[] arguments = [.. call.Types.Select(type => ReadValue(type, data))];
        if (PeerNetwork.Type == PeerType.Server)
        {
            if (!IsAllowed(sender, call.Caller, arguments))
                return;
            PeerNetwork.Send(Serialize(name, toOthers, arguments), except: toOthers ? sender : null);
        }
        call.Method.Invoke(null, arguments);
    }

    static void Call(string name, bool toOthers, object[] arguments)
    {
        bool isGuest = PeerNetwork.Type == PeerType.Client;
        if (isGuest && Methods[name].Caller == Caller.Host)
            return;
        PeerNetwork.Send(Serialize(name, toOthers, arguments));
        if (!isGuest && !toOthers)
            Methods[name].Method.Invoke(null, arguments);
    }

    static bool IsAllowed(string sender, Caller caller, object[] arguments)
    {
        int slot = kx_NetworkUserData.GetPersonal(sender)?.net.user ?? -1;
        return slot >= 0 && caller switch
        {
            Caller.Player => (int)arguments[0] == slot,
            Caller.Seated => Array.IndexOf(kx_NetworkUserData.m_room.seat_user, slot) == (int)arguments[0],
            _ => false,
        };
    }

    static NetDataWriter Serialize(string name, bool toOthers, object[] arguments)
    {
        var data = new NetDataWriter();
        data.Put(name);
        data.Put(toOthers);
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
                default: throw new ArgumentException($"{name} can't send a {value.GetType().Name}");
            }
        }
        return data;
    }

    /// <summary>A longer text loses its end, but no half of a character stays.</summary>
    static string Truncate(string text) => text.Length <= MaxTextLength ? text
        : text[..(char.IsHighSurrogate(text[MaxTextLength - 1]) ? MaxTextLength - 1 : MaxTextLength)];

    static object ReadValue(Type type, NetDataReader data) =>
        type == typeof(int) ? data.GetInt()
        : type == typeof(float) ? RequireFinite(data.GetFloat())
        : type == typeof(bool) ? data.GetBool()
        : type == typeof(string) ? data.GetString(MaxTextLength)
        : new Vector3(RequireFinite(data.GetFloat()), RequireFinite(data.GetFloat()), RequireFinite(data.GetFloat()));

    static float RequireFinite(float number) => float.IsFinite(number) ? number : throw new FormatException("Not a number");

    static Dictionary<string, (MethodInfo, Caller, Type[])> FindMethods(params Type[] classes)
    {
        const BindingFlags Own = BindingFlags.Static | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        var found = new Dictionary<string, (MethodInfo, Caller, Type[])>();
        foreach (var method in classes.SelectMany(static type => type.GetMethods(Own)))
        {
            if (method.GetCustomAttribute<RemoteCallAttribute>() is { } attribute)
                found.Add(method.Name, (method, attribute.Caller, [.. method.GetParameters().Select(static p => p.ParameterType)]));
        }
        return found;
    }
}

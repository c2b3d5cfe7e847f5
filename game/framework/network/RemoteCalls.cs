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
    const int LongestText = 256;

    static readonly Dictionary<string, (MethodInfo Method, Caller Caller, Type[] Types)> Known = Find(
        typeof(kx_NetworkLevelLoad), typeof(kx_SyncBase), typeof(kx_SyncGame));

    internal static void ToAll(string name, params object[] values) => Call(name, false, values);

    internal static void ToOthers(string name, params object[] values) => Call(name, true, values);

    /// <summary>From the host to one guest.</summary>
    internal static void To(string guest, string name, params object[] values) => PeerNetwork.Send(Pack(name, false, values), to: guest);

    internal static void Receive(string sender, NetDataReader data)
    {
        string name = data.GetString(LongestText);
        bool toOthers = data.GetBool();
        if (!Known.TryGetValue(name, out var call))
            throw new FormatException($"There is no call \"{name}\"");
        object[] values = [.. call.Types.Select(type => Read(type, data))];
        if (PeerNetwork.Type == PeerType.Server)
        {
            if (!May(sender, call.Caller, values))
                return;
            PeerNetwork.Send(Pack(name, toOthers, values), except: toOthers ? sender : null);
        }
        call.Method.Invoke(null, values);
    }

    static void Call(string name, bool toOthers, object[] values)
    {
        bool isGuest = PeerNetwork.Type == PeerType.Client;
        if (isGuest && Known[name].Caller == Caller.Host)
            return;
        PeerNetwork.Send(Pack(name, toOthers, values));
        if (!isGuest && !toOthers)
            Known[name].Method.Invoke(null, values);
    }

    static bool May(string sender, Caller caller, object[] values)
    {
        int place = kx_NetworkUserData.GetPersonal(sender)?.net.user ?? -1;
        return place >= 0 && caller switch
        {
            Caller.Player => (int)values[0] == place,
            Caller.Seated => Array.IndexOf(kx_NetworkUserData.m_room.seat_user, place) == (int)values[0],
            _ => false,
        };
    }

    static NetDataWriter Pack(string name, bool toOthers, object[] values)
    {
        var data = new NetDataWriter();
        data.Put(name);
        data.Put(toOthers);
        foreach (object value in values)
        {
            switch (value)
            {
                case int number: data.Put(number); break;
                case float number: data.Put(number); break;
                case bool flag: data.Put(flag); break;
                case string text: data.Put(Cut(text)); break;
                case Vector3 place:
                    data.Put(place.X);
                    data.Put(place.Y);
                    data.Put(place.Z);
                    break;
                default: throw new ArgumentException($"{name} can't send a {value.GetType().Name}");
            }
        }
        return data;
    }

    /// <summary>A longer text loses its end, but no half of a character stays.</summary>
    static string Cut(string text) => text.Length <= LongestText ? text
        : text[..(char.IsHighSurrogate(text[LongestText - 1]) ? LongestText - 1 : LongestText)];

    static object Read(Type type, NetDataReader data) =>
        type == typeof(int) ? data.GetInt()
        : type == typeof(float) ? Finite(data.GetFloat())
        : type == typeof(bool) ? data.GetBool()
        : type == typeof(string) ? data.GetString(LongestText)
        : new Vector3(Finite(data.GetFloat()), Finite(data.GetFloat()), Finite(data.GetFloat()));

    static float Finite(float number) => float.IsFinite(number) ? number : throw new FormatException("Not a number");

    static Dictionary<string, (MethodInfo, Caller, Type[])> Find(params Type[] classes)
    {
        const BindingFlags Own = BindingFlags.Static | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;
        var found = new Dictionary<string, (MethodInfo, Caller, Type[])>();
        foreach (var method in classes.SelectMany(static type => type.GetMethods(Own)))
        {
            if (method.GetCustomAttribute<RemoteCallAttribute>() is { } mark)
                found.Add(method.Name, (method, mark.Caller, [.. method.GetParameters().Select(static p => p.ParameterType)]));
        }
        return found;
    }
}

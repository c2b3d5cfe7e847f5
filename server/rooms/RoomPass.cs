using System.Security.Cryptography;
using System.Text;
using LiteNetLib.Utils;

namespace Velmira.Server;

/// <summary>
/// Names a game among the others. Everybody in a room knows the name, but only the game has the key that it is made from: so
/// nobody comes back as another, or opens a room in another's place.
/// </summary>
public sealed class RoomPass
{
    /// <summary>Bytes of the public key, and of a signature.</summary>
    const int Length = 64;

    static readonly ECCurve Curve = ECCurve.NamedCurves.nistP256;

    readonly ECDsa key = ECDsa.Create(Curve);
    readonly byte[] point;

    public RoomPass()
    {
        var place = key.ExportParameters(false).Q;
        point = [.. place.X!, .. place.Y!];
        Guid = NameOf(point);
    }

    public string Guid { get; }

    /// <param name="data">Takes the proof.</param>
    /// <param name="reader">Who will read it: it is worth nothing to anybody else.</param>
    public void Write(NetDataWriter data, string reader)
    {
        data.Put(point);
        data.Put(key.SignData(Encoding.UTF8.GetBytes(reader), HashAlgorithmName.SHA256));
    }

    /// <summary>Gives the name that was proved; null when it was not.</summary>
    public static string? Read(NetDataReader data, string reader)
    {
        if (data.AvailableBytes < 2 * Length)
            return null;
        byte[] point = new byte[Length], signature = new byte[Length];
        data.GetBytes(point, Length);
        data.GetBytes(signature, Length);
        try
        {
            using var key = ECDsa.Create(new ECParameters { Curve = Curve, Q = new ECPoint { X = point[..(Length / 2)], Y = point[(Length / 2)..] } });
            return key.VerifyData(Encoding.UTF8.GetBytes(reader), signature, HashAlgorithmName.SHA256) ? NameOf(point) : null;
        }
        catch (CryptographicException)
        {
            // No point of the curve.
            return null;
        }
    }

    static string NameOf(byte[] point) => Convert.ToHexStringLower(SHA256.HashData(point).AsSpan(0, 16));
}

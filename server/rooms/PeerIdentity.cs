using System.Security.Cryptography;
using System.Text;
using LiteNetLib.Utils;

namespace Velmira.Server;

/// <summary>
/// Names a game among the others. Everybody in a room knows the name, but only the game has the key that it is made from: so
/// nobody comes back as another, or opens a room in another's place.
/// </summary>
public sealed class PeerIdentity
{
    /// <summary>Bytes of the public key, and of a signature.</summary>
    const int KeyLength = 64;

    static readonly ECCurve Curve = ECCurve.NamedCurves.nistP256;

    readonly ECDsa key = ECDsa.Create(Curve);
    readonly byte[] publicKey;

    public PeerIdentity()
    {
        var point = key.ExportParameters(false).Q;
        publicKey = [.. point.X!, .. point.Y!];
        Guid = GetGuid(publicKey);
    }

    public string Guid { get; }

    /// <param name="data">Takes the proof.</param>
    /// <param name="recipient">Who will read it: it is worth nothing to anybody else.</param>
    public void Write(NetDataWriter data, string recipient)
    {
        data.Put(publicKey);
        data.Put(key.SignData(Encoding.UTF8.GetBytes(recipient), HashAlgorithmName.SHA256));
    }

    /// <summary>Gives the name that was proved; null when it was not.</summary>
    public static string? Read(NetDataReader data, string recipient)
    {
        if (data.AvailableBytes < 2 * KeyLength)
            return null;
        byte[] publicKey = new byte[KeyLength], signature = new byte[KeyLength];
        data.GetBytes(publicKey, KeyLength);
        data.GetBytes(signature, KeyLength);
        try
        {
            using var key = ECDsa.Create(new ECParameters { Curve = Curve, Q = new ECPoint { X = publicKey[..(KeyLength / 2)], Y = publicKey[(KeyLength / 2)..] } });
            return key.VerifyData(Encoding.UTF8.GetBytes(recipient), signature, HashAlgorithmName.SHA256) ? GetGuid(publicKey) : null;
        }
        catch (CryptographicException)
        {
            // No point of the curve.
            return null;
        }
    }

    static string GetGuid(byte[] publicKey) => Convert.ToHexStringLower(SHA256.HashData(publicKey).AsSpan(0, 16));
}

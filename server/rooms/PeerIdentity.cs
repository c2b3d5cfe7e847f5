using System.Security.Cryptography;
using System.Text;
using LiteNetLib.Utils;

namespace Velmira.Server;

/// <summary>
/// Identifies a copy of the game in multiplayer rooms. The guid is derived from a public key. Only this copy has the
/// matching private key, so nobody else can use the guid.
/// </summary>
public sealed class PeerIdentity
{
    /// <summary>Size in bytes.</summary>
    const int KeyLength = 64, SignatureLength = 64;

    static readonly ECCurve Curve = ECCurve.NamedCurves.nistP256;

    readonly ECDsa key = ECDsa.Create(Curve);
    readonly byte[] publicKey;

    public PeerIdentity()
    {
        var point = key.ExportParameters(includePrivateParameters: false).Q;
        publicKey = [.. point.X!, .. point.Y!];
        Guid = GetGuid(publicKey);
    }

    public string Guid { get; }

    /// <summary>Writes a proof of identity.</summary>
    /// <param name="recipient">
    /// The guid of the host, or the key of the room list. Nobody else accepts the proof.
    /// </param>
    public void WriteProof(NetDataWriter data, string recipient)
    {
        data.Put(publicKey);
        data.Put(key.SignData(Encoding.UTF8.GetBytes(recipient), HashAlgorithmName.SHA256));
    }

    /// <summary>Reads a proof of identity. Returns the sender's guid, or null if the proof is invalid.</summary>
    /// <param name="recipient">
    /// The recipient that the sender must have signed in <see cref="WriteProof"/>. Because of this, a host can't use a
    /// guest's proof to pretend to be the guest elsewhere.
    /// </param>
    public static string? ReadVerifiedGuid(NetDataReader data, string recipient)
    {
        if (data.AvailableBytes < KeyLength + SignatureLength)
            return null;

        byte[] publicKey = new byte[KeyLength], signature = new byte[SignatureLength];
        data.GetBytes(publicKey, KeyLength);
        data.GetBytes(signature, SignatureLength);

        try
        {
            var point = new ECPoint { X = publicKey[..(KeyLength / 2)], Y = publicKey[(KeyLength / 2)..] };
            using var key = ECDsa.Create(new ECParameters { Curve = Curve, Q = point });
            bool isValid = key.VerifyData(Encoding.UTF8.GetBytes(recipient), signature, HashAlgorithmName.SHA256);
            return isValid ? GetGuid(publicKey) : null;
        }
        catch (CryptographicException)
        {
            // The public key isn't a point on the curve.
            return null;
        }
    }

    static string GetGuid(byte[] publicKey) => Convert.ToHexStringLower(SHA256.HashData(publicKey).AsSpan(0, 16));
}

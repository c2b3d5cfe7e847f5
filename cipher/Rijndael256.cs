using Org.BouncyCastle.Crypto.Engines;
using Org.BouncyCastle.Crypto.Modes;
using Org.BouncyCastle.Crypto.Parameters;

namespace Velmira;

/// <summary>
/// Rijndael with a block, a key and a vector of 32 bytes each, in CBC mode. This is not AES, whose block has 16 bytes.
/// The last block is filled up with zero bytes, which deciphering leaves in place.
/// </summary>
public static class Rijndael256
{
    public const int BlockBytes = 32;

    public static byte[] Encrypt(ReadOnlySpan<byte> data, byte[] key, byte[] iv)
    {
        var padded = new byte[(data.Length + BlockBytes - 1) / BlockBytes * BlockBytes];
        data.CopyTo(padded);
        return Run(true, padded, key, iv);
    }

    /// <exception cref="ArgumentException">The data are no whole blocks, or key or vector have another length.</exception>
    public static byte[] Decrypt(ReadOnlySpan<byte> data, byte[] key, byte[] iv)
    {
        if (data.Length % BlockBytes != 0)
            throw new ArgumentException($"{data.Length} bytes are no whole blocks of {BlockBytes}.", nameof(data));
        return Run(false, data, key, iv);
    }

    static byte[] Run(bool encrypt, ReadOnlySpan<byte> data, byte[] key, byte[] iv)
    {
        if (key.Length != BlockBytes || iv.Length != BlockBytes)
            throw new ArgumentException($"Key and vector must have {BlockBytes} bytes.");
        var cipher = new CbcBlockCipher(new RijndaelEngine(BlockBytes * 8));
        cipher.Init(encrypt, new ParametersWithIV(new KeyParameter(key), iv));
        var result = new byte[data.Length];
        for (int at = 0; at < data.Length; at += BlockBytes)
            cipher.ProcessBlock(data[at..], result.AsSpan(at));
        return result;
    }
}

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

    /// <summary>Deciphering shares out parts of this length among the processors.</summary>
    const int ChunkBytes = 32 * 1024;

    public static byte[] Encrypt(ReadOnlySpan<byte> data, byte[] key, byte[] iv)
    {
        var padded = new byte[(data.Length + BlockBytes - 1) / BlockBytes * BlockBytes];
        data.CopyTo(padded);
        var result = new byte[padded.Length];
        ProcessBlocks(true, padded, key, iv, result);
        return result;
    }

    /// <exception cref="ArgumentException">The data are no whole blocks, or key or vector have another length.</exception>
    public static byte[] Decrypt(byte[] data, byte[] key, byte[] iv)
    {
        if (data.Length % BlockBytes != 0)
            throw new ArgumentException($"{data.Length} bytes are no whole blocks of {BlockBytes}.", nameof(data));
        CheckLengths(key, iv);
        var result = new byte[data.Length];
        // Each block needs only the enciphered one before it.
        Parallel.For(0, (data.Length + ChunkBytes - 1) / ChunkBytes, chunk =>
        {
            int start = chunk * ChunkBytes, length = Math.Min(ChunkBytes, data.Length - start);
            byte[] previousBlock = start == 0 ? iv : data[(start - BlockBytes)..start];
            ProcessBlocks(false, data.AsSpan(start, length), key, previousBlock, result.AsSpan(start, length));
        });
        return result;
    }

    static void ProcessBlocks(bool encrypt, ReadOnlySpan<byte> data, byte[] key, byte[] iv, Span<byte> result)
    {
        CheckLengths(key, iv);
        var cipher = new CbcBlockCipher(new RijndaelEngine(BlockBytes * 8));
        cipher.Init(encrypt, new ParametersWithIV(new KeyParameter(key), iv));
        for (int at = 0; at < data.Length; at += BlockBytes)
            cipher.ProcessBlock(data[at..], result[at..]);
    }

    static void CheckLengths(byte[] key, byte[] iv)
    {
        if (key.Length != BlockBytes || iv.Length != BlockBytes)
            throw new ArgumentException($"Key and vector must have {BlockBytes} bytes.");
    }
}

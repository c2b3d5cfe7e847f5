using Org.BouncyCastle.Crypto.Engines;
using Org.BouncyCastle.Crypto.Modes;
using Org.BouncyCastle.Crypto.Parameters;

namespace Velmira;

/// <summary>
/// Rijndael in CBC mode, with blocks, keys and initialization vectors of 32 bytes. This isn't AES, which has 16-byte
/// blocks. The last block is padded with zeros, and decrypting doesn't remove them.
/// </summary>
public static class Rijndael256
{
    public const int BlockBytes = 32;

    /// <summary>Data is decrypted on several threads, in chunks of this size.</summary>
    const int ChunkBytes = 32 * 1024;

    public static byte[] Encrypt(ReadOnlySpan<byte> data, byte[] key, byte[] iv)
    {
        var padded = new byte[(data.Length + BlockBytes - 1) / BlockBytes * BlockBytes];
        data.CopyTo(padded);
        var result = new byte[padded.Length];
        ProcessBlocks(encrypt: true, padded, key, iv, result);
        return result;
    }

    /// <exception cref="ArgumentException">
    /// The data isn't a multiple of the block size, or the key or vector has the wrong length.
    /// </exception>
    public static byte[] Decrypt(byte[] data, byte[] key, byte[] iv)
    {
        if (data.Length % BlockBytes != 0)
            throw new ArgumentException($"{data.Length} bytes aren't a multiple of {BlockBytes}.", nameof(data));
        CheckLengths(key, iv);

        var result = new byte[data.Length];
        // Chunks can be decrypted in parallel: in CBC mode, a block depends only on the previous ciphertext block.
        Parallel.For(0, (data.Length + ChunkBytes - 1) / ChunkBytes, chunk =>
        {
            int start = chunk * ChunkBytes, length = Math.Min(ChunkBytes, data.Length - start);
            byte[] previousBlock = start == 0 ? iv : data[(start - BlockBytes)..start];
            ProcessBlocks(encrypt: false, data.AsSpan(start, length), key, previousBlock, result.AsSpan(start, length));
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
            throw new ArgumentException($"The key and the vector must have {BlockBytes} bytes.");
    }
}

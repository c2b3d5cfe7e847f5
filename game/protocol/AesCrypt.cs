using System.Security.Cryptography;
using System.Text;

namespace Velmira;

/// <summary>Encrypts the local save. Decrypted text may end with NUL characters, which pad the last block.</summary>
public static class AesCrypt
{
    static readonly byte[] FixKey = Encoding.UTF8.GetBytes(Settings.SaveTimeKey);
    static readonly byte[] FixIv = Encoding.UTF8.GetBytes(Settings.SaveTimeVector);

    public static string EncryptRJ256(string text) => EncryptRJ256(text, out _, out _, FixKey, FixIv);

    /// <exception cref="FormatException">The text isn't valid Base64.</exception>
    /// <exception cref="ArgumentException">The length isn't a multiple of the block size.</exception>
    public static string DecryptRJ256(string text) => DecryptRJ256(text, FixKey, FixIv);

    /// <summary>Encrypts text. Generates a new key and initialization vector if either is null.</summary>
    public static string EncryptRJ256(string text, out byte[] key_out, out byte[] iv_out, byte[]? key, byte[]? iv)
    {
        if (key == null || iv == null)
        {
            key = CreateRandomBlock();
            iv = CreateRandomBlock();
        }

        key_out = key;
        iv_out = iv;
        return Convert.ToBase64String(Rijndael256.Encrypt(Encoding.UTF8.GetBytes(text), key, iv));
    }

    /// <summary>Returns random bytes for use as a key or an initialization vector.</summary>
    public static byte[] CreateRandomBlock() => RandomNumberGenerator.GetBytes(Rijndael256.BlockBytes);

    /// <inheritdoc cref="DecryptRJ256(string)"/>
    public static string DecryptRJ256(string text, byte[] key, byte[] iv) =>
        Encoding.UTF8.GetString(Rijndael256.Decrypt(Convert.FromBase64String(text), key, iv));

    /// <summary>Encrypts and decrypts sample text with the fixed key and logs the results.</summary>
    public static void Test()
    {
        const string sample = "暗号化するテキスト!!!";
        string cipher = EncryptRJ256(sample);
        Log.Line($"元のテキスト={sample}\n暗号化={cipher}\n復号化={DecryptRJ256(cipher)}\n");
    }
}

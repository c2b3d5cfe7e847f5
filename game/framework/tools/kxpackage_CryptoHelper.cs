using System.Text;

namespace Velmira;

/// <summary>The cipher of the master-data cache and of enciphered bundles and pictures.</summary>
public class kxpackage_CryptoHelper
{
    static readonly byte[] AesKey = Encoding.UTF8.GetBytes(Settings.DataKey);
    static readonly byte[] AesInitVector = Encoding.UTF8.GetBytes(Settings.DataVector);

    /// <summary>The last block is filled up with zero bytes.</summary>
    public byte[] Encrypt(byte[] srcData) => Rijndael256.Encrypt(srcData, AesKey, AesInitVector);

    /// <summary>The zero bytes at the end stay. What was never enciphered comes back as it is.</summary>
    public byte[] Decrypt(byte[] cryptedData)
    {
        try
        {
            return Rijndael256.Decrypt(cryptedData, AesKey, AesInitVector);
        }
        catch (ArgumentException e)
        {
            Log.Line($"Not deciphered: {e.Message}");
            return cryptedData;
        }
    }
}

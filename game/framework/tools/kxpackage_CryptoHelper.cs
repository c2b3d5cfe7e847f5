using System.Text;

namespace Velmira;

/// <summary>Encrypts and decrypts the master data cache, bundles and images.</summary>
public class kxpackage_CryptoHelper
{
    static readonly byte[] AesKey = Encoding.UTF8.GetBytes(Settings.DataKey);
    static readonly byte[] AesInitVector = Encoding.UTF8.GetBytes(Settings.DataVector);

    /// <summary>Pads the last block with zeros.</summary>
    public byte[] Encrypt(byte[] srcData) => Rijndael256.Encrypt(srcData, AesKey, AesInitVector);

    /// <summary>
    /// Doesn't remove the padding. Data that doesn't consist of whole blocks was never encrypted and is returned
    /// unchanged.
    /// </summary>
    public byte[] Decrypt(byte[] cryptedData)
    {
        try
        {
            return Rijndael256.Decrypt(cryptedData, AesKey, AesInitVector);
        }
        catch (ArgumentException e)
        {
            Log.Line($"Data isn't encrypted: {e.Message}");
            return cryptedData;
        }
    }
}

using System.Text;

namespace Velmira.Tests.Framework;

public class CipherTests
{
    const string Key = "2b7e151628aed2a6abf7158809cf4f3c762e7160f38b4da56a784d9045190cfe";

    /// <summary>
    /// The first case is a published test vector. The second was encrypted with a JavaScript implementation.
    /// </summary>
    [Theory]
    [InlineData(
        "0000000000000000000000000000000000000000000000000000000000000000",
        "3243f6a8885a308d313198a2e03707344a4093822299f31d0082efa98ec4e6c8",
        "a49406115dfb30a40418aafa4869b7c6a886ff31602a7dd19c889dc64f7e4e7a")]
    [InlineData(
        "000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f",
        "e38182e38197e3819fe38282e38081e382b9e38386e383bce382b8e381a7e4bc9ae3818ae38186e381ade3808256656c6d6972612032303236",
        "ab80d8c3d4f72be45fccf98a016093b4f4f474f39950662ed9a3923b3a297798d64699fd7a9a257fd55e3c7c3140ebc01f797c221907fa84a6eb6de6da5cabd7")]
    public void Encryption_matches_other_implementations(string ivHex, string plainHex, string encryptedHex)
    {
        byte[] key = Convert.FromHexString(Key);
        byte[] iv = Convert.FromHexString(ivHex);
        byte[] plain = Convert.FromHexString(plainHex);

        byte[] encrypted = Rijndael256.Encrypt(plain, key, iv);

        Assert.Equal(encryptedHex, Convert.ToHexStringLower(encrypted));
        Assert.Equal(plain, Rijndael256.Decrypt(encrypted, key, iv)[..plain.Length]);
    }

    /// <summary>A block has 32 bytes.</summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(32, 32)]
    [InlineData(33, 64)]
    [InlineData(100_001, 100_032)]
    public void Only_the_last_block_is_padded(int length, int paddedLength)
    {
        byte[] data = [.. Enumerable.Range(1, length).Select(i => (byte)i)];
        var cipher = new kxpackage_CryptoHelper();

        byte[] decrypted = cipher.Decrypt(cipher.Encrypt(data));

        byte[] padding = new byte[paddedLength - length];
        Assert.Equal([.. data, .. padding], decrypted);
    }

    [Fact]
    public void Data_with_an_incomplete_block_is_not_decrypted()
    {
        byte[] plain = Encoding.UTF8.GetBytes("this text has exactly 31 bytes.");

        byte[] decrypted = new kxpackage_CryptoHelper().Decrypt(plain);

        Assert.Same(plain, decrypted);
    }
}

namespace Velmira.Tests.Framework;

public class CipherTests
{
    [Fact]
    public void One_block_matches_the_published_answer()
    {
        byte[] key = Convert.FromHexString("2b7e151628aed2a6abf7158809cf4f3c762e7160f38b4da56a784d9045190cfe");
        byte[] text = Convert.FromHexString("3243f6a8885a308d313198a2e03707344a4093822299f31d0082efa98ec4e6c8");
        string answer = "a49406115dfb30a40418aafa4869b7c6a886ff31602a7dd19c889dc64f7e4e7a";
        Assert.Equal(answer, Convert.ToHexStringLower(Rijndael256.Encrypt(text, key, new byte[32])));
    }
}

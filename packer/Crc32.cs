namespace Velmira.Packer;

/// <summary>The check sum of PNG and ZIP files.</summary>
public static class Crc32
{
    static readonly uint[] table = [.. Enumerable.Range(0, 256).Select(i =>
    {
        uint c = (uint)i;
        for (int bit = 0; bit < 8; bit++) c = (c & 1) != 0 ? 0xEDB88320 ^ c >> 1 : c >> 1;
        return c;
    })];

    public static uint Of(ReadOnlySpan<byte> data)
    {
        uint sum = uint.MaxValue;
        foreach (byte b in data) sum = table[(sum ^ b) & 255] ^ sum >> 8;
        return ~sum;
    }
}

using System.Buffers.Binary;
using System.Security.Cryptography;
using Velmira.Packer;

namespace Velmira.Tests;

public class MacCodeSignerTests
{
    const int Page = 4096, CodeSize = 3 * Page + 16, Processor = 7;

    // Types and sizes of the load commands, which follow the file's header.
    const int SegmentType = 0x19, SignatureType = 0x1D, HeaderSize = 32, SegmentSize = 72, SignatureSize = 16;
    const int SignatureCommand = HeaderSize + 2 * SegmentSize;

    [Fact]
    public void A_Mac_application_is_signed_with_all_its_files()
    {
        string contentsFolder = Directory.CreateTempSubdirectory("velmira-mac-").FullName;
        string program = Path.Combine(contentsFolder, "MacOS/Game"), library = Path.Combine(contentsFolder, "MacOS/library");
        Directory.CreateDirectory(Path.Combine(contentsFolder, "MacOS"));
        Directory.CreateDirectory(Path.Combine(contentsFolder, "Resources/content"));
        File.WriteAllBytes(program, CreateCode(isSigned: true));
        // The library is a universal binary. Its second slice is for the program's processor.
        byte[] header = new byte[8 + 2 * 20], unsigned = CreateCode(isSigned: false);
        Write(header, BinaryPrimitives.WriteInt32BigEndian, 0, unchecked((int)0xCAFEBABE), 2, Processor + 1, 0, 0, 0, 0, Processor, 0, header.Length, unsigned.Length);
        File.WriteAllBytes(library, [.. header, .. unsigned]);
        File.WriteAllText(Path.Combine(contentsFolder, "Info.plist"), "info");
        File.WriteAllText(Path.Combine(contentsFolder, "Resources/content/song"), "song");
        MacCodeSigner.Sign(program);
        byte[] seal = File.ReadAllBytes(Path.Combine(contentsFolder, "_CodeSignature/CodeResources"));
        string sealText = System.Text.Encoding.UTF8.GetString(seal);

        Assert.Contains($"<data>{Convert.ToBase64String(SHA256.HashData("song"u8))}</data>", sealText);
        AssertSigned(program, "info"u8, seal);
        Assert.Contains($"cdhash H\"{Convert.ToHexStringLower(AssertSigned(library, [], []))}\"", sealText);
        Directory.Delete(contentsFolder, recursive: true);
    }

    /// <summary>
    /// Checks a program's signature, which contains a hash for each page of the code. Slot -1 contains the hash of
    /// Info.plist. Slot -3 contains the hash of the seal, which lists all signed files.
    /// </summary>
    /// <returns>The hash that identifies the code to macOS.</returns>
    static byte[] AssertSigned(string path, ReadOnlySpan<byte> infoFile, ReadOnlySpan<byte> sealFile)
    {
        byte[] file = File.ReadAllBytes(path);
        Assert.Equal((3, SignatureType), (ReadLittleEndian(16), ReadLittleEndian(SignatureCommand)));
        int signatureOffset = ReadLittleEndian(SignatureCommand + 8);
        int directoryOffset = signatureOffset + ReadBigEndian(signatureOffset + 16);
        int hashOffset = directoryOffset + ReadBigEndian(directoryOffset + 16);
        Assert.Equal(CodeSize, signatureOffset);
        Assert.Equal(file.Length, signatureOffset + ReadLittleEndian(SignatureCommand + 12));
        Assert.Equal(infoFile.IsEmpty ? new byte[32] : SHA256.HashData(infoFile), GetHash(-1));
        Assert.Equal(sealFile.IsEmpty ? new byte[32] : SHA256.HashData(sealFile), GetHash(-3));
        for (int page = 0; page < 4; page++)
            Assert.Equal(SHA256.HashData(file.AsSpan(page * Page, Math.Min(Page, signatureOffset - page * Page))), GetHash(page));
        return SHA256.HashData(file.AsSpan(directoryOffset, ReadBigEndian(directoryOffset + 4)))[..20];

        int ReadBigEndian(int offset) => BinaryPrimitives.ReadInt32BigEndian(file.AsSpan(offset));
        int ReadLittleEndian(int offset) => BinaryPrimitives.ReadInt32LittleEndian(file.AsSpan(offset));
        byte[] GetHash(int slot) => file.AsSpan(hashOffset + 32 * slot, 32).ToArray();
    }

    /// <summary>Creates a program with two segments, optionally with an old signature.</summary>
    static byte[] CreateCode(bool isSigned)
    {
        // Only signed code is padded to a multiple of 16 bytes.
        byte[] file = new byte[isSigned ? CodeSize + 100 : CodeSize - 3];
        int commandCount = isSigned ? 3 : 2;
        int commandsSize = 2 * SegmentSize + (isSigned ? SignatureSize : 0);
        Write(file, BinaryPrimitives.WriteInt32LittleEndian, 0, unchecked((int)0xFEEDFACF), Processor, 0, 2, commandCount, commandsSize);
        AddSegment(HeaderSize, "__TEXT"u8);
        AddSegment(HeaderSize + SegmentSize, "__LINKEDIT"u8);
        if (isSigned)
            Write(file, BinaryPrimitives.WriteInt32LittleEndian, SignatureCommand, SignatureType, SignatureSize, CodeSize, 100);
        return file;

        void AddSegment(int offset, ReadOnlySpan<byte> name)
        {
            Write(file, BinaryPrimitives.WriteInt32LittleEndian, offset, SegmentType, SegmentSize);
            name.CopyTo(file.AsSpan(offset + 8));
        }
    }

    delegate void WriteNumber(Span<byte> target, int number);

    static void Write(byte[] file, WriteNumber write, int offset, params int[] numbers)
    {
        for (int i = 0; i < numbers.Length; i++)
            write(file.AsSpan(offset + 4 * i), numbers[i]);
    }
}

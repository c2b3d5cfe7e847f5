using System.Buffers.Binary;
using System.Security.Cryptography;
using System.Text;
using Velmira.Packer;

namespace Velmira.Tests;

public sealed class MacCodeSignerTests : IDisposable
{
    /// <summary>The code fills three pages and the start of a fourth one. Each page has its own hash.</summary>
    const int PageSize = 4096, CodeSize = 3 * PageSize + 16, PageCount = 4, HashSize = 32;

    /// <summary>Made-up numbers for the processors that the code runs on.</summary>
    const int Processor = 7, OtherProcessor = 8;

    // Types and sizes of the load commands, which follow the file's header. The last one is for the signature.
    const int SegmentType = 0x19, SignatureType = 0x1D, HeaderSize = 32, SegmentSize = 72, SignatureSize = 16;
    const int SegmentCount = 2, SignatureCommand = HeaderSize + SegmentCount * SegmentSize;

    readonly string contentsFolder = Directory.CreateTempSubdirectory("velmira-mac-").FullName;

    public void Dispose() => Directory.Delete(contentsFolder, recursive: true);

    [Fact]
    public void A_Mac_application_is_signed_with_all_its_files()
    {
        string program = CreateFile("MacOS/Game", CreateCode(isSigned: true));
        string library = CreateFile("MacOS/library", CreateUniversalBinary(CreateCode(isSigned: false)));
        CreateFile("Info.plist", "info"u8);
        CreateFile("Resources/content/song", "song"u8);

        MacCodeSigner.Sign(program);

        // The seal lists all files except the program, whose signature contains the hash of the seal.
        byte[] seal = File.ReadAllBytes(Path.Combine(contentsFolder, "_CodeSignature/CodeResources"));
        string sealText = Encoding.UTF8.GetString(seal);
        byte[] noHash = new byte[HashSize];
        AssertSigned(program, infoHash: SHA256.HashData("info"u8), sealHash: SHA256.HashData(seal));
        AssertSigned(library, infoHash: noHash, sealHash: noHash);
        Assert.Contains($"cdhash H\"{Convert.ToHexStringLower(GetCodeHash(library))}\"", sealText);
        Assert.Contains($"<data>{Convert.ToBase64String(SHA256.HashData("song"u8))}</data>", sealText);
    }

    /// <summary>Checks a signature, which follows the code and contains hashes of its pages and of other files.</summary>
    static void AssertSigned(string path, byte[] infoHash, byte[] sealHash)
    {
        const int CommandCountField = 16, SignatureOffsetField = SignatureCommand + 8, SignatureSizeField = SignatureCommand + 12;
        byte[] file = File.ReadAllBytes(path);
        Assert.Equal(SegmentCount + 1, ReadLittleEndian(file, CommandCountField));
        Assert.Equal(SignatureType, ReadLittleEndian(file, SignatureCommand));

        int signatureOffset = ReadLittleEndian(file, SignatureOffsetField), signatureSize = ReadLittleEndian(file, SignatureSizeField);
        Assert.Equal(CodeSize, signatureOffset);
        Assert.Equal(file.Length, signatureOffset + signatureSize);

        // The hashes of other files precede the page hashes, so their slots are negative.
        const int PageHashesOffsetField = 16, InfoSlot = -1, SealSlot = -3;
        byte[] directory = GetCodeDirectory(file);
        int pageHashesOffset = ReadBigEndian(directory, PageHashesOffsetField);
        AssertHash(infoHash, InfoSlot, "Info.plist");
        AssertHash(sealHash, SealSlot, "the seal");

        byte[][] pages = [.. file[..CodeSize].Chunk(PageSize)];
        for (int page = 0; page < PageCount; page++)
            AssertHash(SHA256.HashData(pages[page]), page, $"page {page}");

        void AssertHash(byte[] expected, int slot, string part)
        {
            ReadOnlySpan<byte> hash = directory.AsSpan(pageHashesOffset + HashSize * slot, HashSize);
            Assert.True(hash.SequenceEqual(expected), $"{path} contains a wrong hash of {part}");
        }
    }

    /// <summary>Returns the hash that identifies the code to macOS.</summary>
    static byte[] GetCodeHash(string path) => SHA256.HashData(GetCodeDirectory(File.ReadAllBytes(path)))[..20];

    /// <summary>Returns the part of the signature that contains the hashes.</summary>
    static byte[] GetCodeDirectory(byte[] file)
    {
        const int DirectoryOffsetField = 16, SizeField = 4;
        int start = CodeSize + ReadBigEndian(file, CodeSize + DirectoryOffsetField);
        int size = ReadBigEndian(file, start + SizeField);
        return file.AsSpan(start, size).ToArray();
    }

    static int ReadBigEndian(byte[] file, int offset) => BinaryPrimitives.ReadInt32BigEndian(file.AsSpan(offset));

    static int ReadLittleEndian(byte[] file, int offset) => BinaryPrimitives.ReadInt32LittleEndian(file.AsSpan(offset));

    string CreateFile(string name, ReadOnlySpan<byte> bytes)
    {
        string path = Path.Combine(contentsFolder, name);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllBytes(path, bytes);
        return path;
    }

    /// <summary>Creates a file with code for two processors. The code for the other processor is empty.</summary>
    static byte[] CreateUniversalBinary(byte[] code)
    {
        const int Magic = unchecked((int)0xCAFEBABE), ProcessorCount = 2;
        byte[] header = new byte[8 + ProcessorCount * 20];
        // Each entry contains the processor, its variant, the offset and size of the code, and the alignment.
        WriteBigEndian(header, Magic, ProcessorCount, OtherProcessor, 0, 0, 0, 0, Processor, 0, header.Length, code.Length, 0);
        return [.. header, .. code];
    }

    /// <summary>Creates a program in the Mach-O format of macOS. Signed code is followed by an old signature.</summary>
    static byte[] CreateCode(bool isSigned)
    {
        const int OldSignatureSize = 100, Padding = 3;
        // CodeSize is a multiple of 16 bytes. Signed code has been padded to this size, unsigned code hasn't.
        const int SignedFileSize = CodeSize + OldSignatureSize, UnsignedFileSize = CodeSize - Padding;
        byte[] file = new byte[isSigned ? SignedFileSize : UnsignedFileSize];

        int commandCount = isSigned ? SegmentCount + 1 : SegmentCount;
        int commandsSize = SegmentCount * SegmentSize + (isSigned ? SignatureSize : 0);

        // Magic number, processor, its variant, file type (2 = program), and the number and size of the load commands.
        WriteLittleEndian(file, 0, unchecked((int)0xFEEDFACF), Processor, 0, 2, commandCount, commandsSize);
        AddSegment(HeaderSize, "__TEXT"u8);
        AddSegment(HeaderSize + SegmentSize, "__LINKEDIT"u8);
        if (isSigned)
            WriteLittleEndian(file, SignatureCommand, SignatureType, SignatureSize, CodeSize, OldSignatureSize);

        return file;

        void AddSegment(int offset, ReadOnlySpan<byte> name)
        {
            WriteLittleEndian(file, offset, SegmentType, SegmentSize);
            name.CopyTo(file.AsSpan(offset + 8));
        }
    }

    static void WriteBigEndian(byte[] file, params int[] numbers)
    {
        for (int i = 0; i < numbers.Length; i++)
            BinaryPrimitives.WriteInt32BigEndian(file.AsSpan(4 * i), numbers[i]);
    }

    static void WriteLittleEndian(byte[] file, int offset, params int[] numbers)
    {
        for (int i = 0; i < numbers.Length; i++)
            BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(offset + 4 * i), numbers[i]);
    }
}

using System.Buffers.Binary;
using System.Security.Cryptography;
using System.Text;
using System.Xml.Linq;

namespace Velmira.Packer;

/// <summary>
/// Signs a Mac application and all its files, without a certificate. If only the program were signed, macOS would
/// report a downloaded application as damaged and refuse to open it.
/// </summary>
static class MacCodeSigner
{
    const uint UniversalMagic = 0xCAFEBABE, MachOMagic = 0xFEEDFACF;
    const int HeaderSize = 32, ExecutableType = 2, SegmentCommand = 0x19, SignatureCommand = 0x1D;
    const uint RequirementsMagic = 0xFADE0C01, CodeDirectoryMagic = 0xFADE0C02, SignatureMagic = 0xFADE0CC0, CertificateMagic = 0xFADE0B01;
    const int PageSize = 4096, MemoryPageSize = 16384, HashSize = 32;

    // Offsets of the fields in the file header, the signature command and the segment commands.
    const int ArchitectureField = 4, FileTypeField = 12, CommandCountField = 16, CommandsSizeField = 20;
    const int CommandSizeOffset = 4, SignatureOffsetField = 8, SignatureSizeField = 12;
    const int SegmentNameOffset = 8, MemorySizeField = 32, FileOffsetField = 40, FileSizeField = 48;

    /// <summary>
    /// Apple's default rules for the files to sign. macOS rejects signatures that exclude more files.
    /// </summary>
    static readonly (string Files, string? Kind, int Weight)[] ResourceRules =
    [
        (@".*\.dSYM($|/)", null, 11),
        (@"^(.*/)?\.DS_Store$", "omit", 2000),
        ("^(Frameworks|SharedFrameworks|PlugIns|Plug-ins|XPCServices|Helpers|MacOS|Library/(Automator|Spotlight|LoginItems))/", "nested", 10),
        ("^.*", null, 1),
        (@"^Info\.plist$", "omit", 20),
        (@"^PkgInfo$", "omit", 20),
        ("^Resources/", null, 20),
        (@"^Resources/.*\.lproj/", "optional", 1000),
        (@"^Resources/.*\.lproj/locversion.plist$", "omit", 1100),
        (@"^Resources/Base\.lproj/", null, 1010),
        ("^[^/]+$", "nested", 10),
        (@"^embedded\.provisionprofile$", null, 20),
        (@"^version\.plist$", null, 20),
    ];

    /// <summary>Signs the app bundle that contains a program.</summary>
    /// <param name="program">The main program, in the folder Contents/MacOS.</param>
    public static void Sign(string program)
    {
        string programFolder = Path.GetDirectoryName(Path.GetFullPath(program))!;
        string contentsFolder = Path.GetDirectoryName(programFolder)!;
        byte[] code = File.ReadAllBytes(program);
        uint architecture = ReadLittleEndian(code, ArchitectureField);

        var libraries = new List<(string, XElement)>();
        foreach (string file in Directory.GetFiles(programFolder))
        {
            bool isMainProgram = Path.GetFileName(file) == Path.GetFileName(program);
            if (!isMainProgram) libraries.Add((GetName(file), SignLibrary(file, architecture)));
        }

        string[] resourceFiles = Directory.GetFiles(Path.Combine(contentsFolder, "Resources"), "*", SearchOption.AllDirectories);
        (string, byte[])[] resources = [.. resourceFiles.Select(file => (GetName(file), File.ReadAllBytes(file)))];

        // The seal lists the hashes of all files. The program's signature then contains the hash of the seal.
        string seal = Path.Combine(contentsFolder, "_CodeSignature/CodeResources");
        Directory.CreateDirectory(Path.GetDirectoryName(seal)!);
        File.WriteAllText(seal, CreatePropertyList(CreateFileList([.. libraries], resources)));
        SignFile(program, code, HashFile(Path.Combine(contentsFolder, "Info.plist")), HashFile(seal));

        string GetName(string file) => Path.GetRelativePath(contentsFolder, file).Replace('\\', '/');
        static byte[] HashFile(string file) => SHA256.HashData(File.ReadAllBytes(file));
    }

    /// <summary>Signs a library. Returns its entry for the list of signed files.</summary>
    static XElement SignLibrary(string file, uint architecture)
    {
        byte[] noHash = new byte[HashSize];
        byte[] hash = SignFile(file, ExtractArchitecture(File.ReadAllBytes(file), architecture), noHash, noHash);
        var requirement = new XElement("string", $"cdhash H\"{Convert.ToHexStringLower(hash)}\"");
        return CreateDictionary(("cdhash", CreateData(hash)), ("requirement", requirement));
    }

    /// <summary>Creates the list of all signed files with their hashes.</summary>
    static XElement CreateFileList((string Name, XElement Entry)[] libraries, (string Name, byte[] Bytes)[] resources) => CreateDictionary(
        // Only very old versions of macOS need this list, but Apple's tools still write it.
        ("files", CreateDictionary([.. resources.Select(file => (file.Name, CreateData(SHA1.HashData(file.Bytes))))])),
        ("files2", CreateDictionary([.. libraries, .. resources.Select(file => (file.Name, CreateDictionary(("hash2", CreateData(SHA256.HashData(file.Bytes))))))])),
        ("rules", CreateDictionary(("^Resources/", CreateRule(kind: null, weight: 1)), ("^version.plist$", CreateRule(kind: null, weight: 1)))),
        ("rules2", CreateDictionary([.. ResourceRules.Select(rule => (rule.Files, CreateRule(rule.Kind, rule.Weight)))])));

    static string CreatePropertyList(XElement dictionary)
    {
        var type = new XDocumentType("plist", "-//Apple//DTD PLIST 1.0//EN", "http://www.apple.com/DTDs/PropertyList-1.0.dtd", null);
        var root = new XElement("plist", new XAttribute("version", "1.0"), dictionary);
        return $"<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n{type}\n{root}\n";
    }

    /// <summary>
    /// Extracts the code for one architecture from a universal binary. Otherwise, each architecture would need its own
    /// signature.
    /// </summary>
    static byte[] ExtractArchitecture(byte[] file, uint architecture)
    {
        if (ReadBigEndian(file, 0) != UniversalMagic) return file;

        const int CountField = 4, FirstEntry = 8, EntrySize = 20, StartField = 8, LengthField = 12;
        int count = (int)ReadBigEndian(file, CountField);
        IEnumerable<int> entries = Enumerable.Range(0, count).Select(i => FirstEntry + EntrySize * i);
        int entry = entries.First(offset => ReadBigEndian(file, offset) == architecture);
        int start = (int)ReadBigEndian(file, entry + StartField), length = (int)ReadBigEndian(file, entry + LengthField);
        return file.AsSpan(start, length).ToArray();
    }

    /// <summary>
    /// Writes a program or library with a new signature. Returns the hash that identifies the code to macOS.
    /// </summary>
    static byte[] SignFile(string path, byte[] file, byte[] infoHash, byte[] sealHash)
    {
        if (ReadLittleEndian(file, 0) != MachOMagic) throw new ContentError(path, "not a Mac program. Only programs can be in this folder of a Mac app");

        // Libraries for Intel Macs may be unsigned.
        int signatureCommand = FindCommand(file, SignatureCommand) ?? AddSignatureCommand(path, file);
        int signatureOffset = (int)ReadLittleEndian(file, signatureCommand + SignatureOffsetField);
        Array.Resize(ref file, signatureOffset);

        const int PartCount = 3, DirectoryOffset = 12 + PartCount * 8, NameOffset = 88, SpecialHashes = 3;
        byte[] name = Encoding.UTF8.GetBytes(Path.GetFileName(path) + '\0');
        byte[] requirements = CreateBlob(RequirementsMagic, ToBigEndian(0));
        byte[] certificate = CreateBlob(CertificateMagic, []);

        int pageCount = (signatureOffset + PageSize - 1) / PageSize;
        int pageHashesOffset = NameOffset + name.Length + SpecialHashes * HashSize;
        int directorySize = pageHashesOffset + pageCount * HashSize;
        int requirementsOffset = DirectoryOffset + directorySize;
        int certificateOffset = requirementsOffset + requirements.Length;
        int signatureSize = certificateOffset + certificate.Length;

        // Update the load commands before hashing the pages, because the pages include them.
        SetSignatureSize(file, signatureCommand, signatureSize);

        uint textSize = ReadLittleEndian(file, FindSegment(file, "__TEXT") + FileSizeField);
        bool isMainProgram = ReadLittleEndian(file, FileTypeField) == ExecutableType;
        byte[] directory = CreateBlob(CodeDirectoryMagic,
        [
            // Version, flags (2 = no certificate), offsets and counts of the hashes, signed size,
            // hash type (SHA-256 of each page).
            .. ToBigEndian(0x20400, 2, (uint)pageHashesOffset, NameOffset, SpecialHashes, (uint)pageCount, (uint)signatureOffset, 0x2002000C, 0, 0, 0, 0, 0, 0),
            // Offset and size of the code segment, and whether this is the main program.
            .. ToBigEndian(0, 0, 0, textSize, 0, isMainProgram ? 1u : 0),
            .. name, .. sealHash, .. SHA256.HashData(requirements), .. infoHash,
            .. file.Chunk(PageSize).SelectMany(page => SHA256.HashData(page)),
        ]);

        using FileStream signed = File.OpenWrite(path);
        signed.Write(file);
        // Magic number, total size and number of parts, followed by the type and offset of each part.
        signed.Write(ToBigEndian(SignatureMagic, (uint)signatureSize, PartCount, 0, DirectoryOffset, 2, (uint)requirementsOffset, 0x10000, (uint)certificateOffset));
        signed.Write(directory);
        signed.Write(requirements);
        signed.Write(certificate);
        signed.SetLength(signed.Position);

        return SHA256.HashData(directory)[..20];
    }

    /// <summary>
    /// Adds a load command for a signature that starts at the end of the file. Returns the command's offset.
    /// </summary>
    static int AddSignatureCommand(string path, byte[] file)
    {
        const int CommandSize = 16, Alignment = 16, UnknownSize = 0;
        int commandOffset = GetCommandsEnd(file);
        if (file.AsSpan(commandOffset, CommandSize).ContainsAnyExcept((byte)0)) throw new ContentError(path, "no space for a signature in the header");

        WriteLittleEndian(file, CommandCountField, (int)ReadLittleEndian(file, CommandCountField) + 1);
        WriteLittleEndian(file, CommandsSizeField, (int)ReadLittleEndian(file, CommandsSizeField) + CommandSize);
        int signatureOffset = (file.Length + Alignment - 1) / Alignment * Alignment;
        WriteLittleEndian(file, commandOffset, SignatureCommand, CommandSize, signatureOffset, UnknownSize);

        return commandOffset;
    }

    /// <summary>Sets the size of the signature in its load command and in the segment that contains it.</summary>
    /// <param name="file">The file without its signature.</param>
    static void SetSignatureSize(byte[] file, int signatureCommand, int size)
    {
        WriteLittleEndian(file, signatureCommand + SignatureSizeField, size);

        Span<byte> segment = file.AsSpan(FindSegment(file, "__LINKEDIT"));
        long segmentOffset = BinaryPrimitives.ReadInt64LittleEndian(segment[FileOffsetField..]);
        long segmentSize = file.Length + size - segmentOffset;
        long memorySize = (segmentSize + MemoryPageSize - 1) / MemoryPageSize * MemoryPageSize;
        BinaryPrimitives.WriteInt64LittleEndian(segment[MemorySizeField..], memorySize);
        BinaryPrimitives.WriteInt64LittleEndian(segment[FileSizeField..], segmentSize);
    }

    /// <summary>Returns the offset of a segment's load command. The segment must exist.</summary>
    static int FindSegment(byte[] file, string name) => FindCommand(file, SegmentCommand, name)!.Value;

    /// <summary>Returns the offset of the first load command of the given kind, or null if there is none.</summary>
    static int? FindCommand(byte[] file, int kind, string segmentName = "")
    {
        byte[] nameBytes = Encoding.ASCII.GetBytes(segmentName);
        int offset = HeaderSize, end = GetCommandsEnd(file);
        while (offset < end)
        {
            bool hasKind = ReadLittleEndian(file, offset) == kind;
            bool hasName = file.AsSpan(offset + SegmentNameOffset).StartsWith(nameBytes);
            if (hasKind && hasName) return offset;

            offset += (int)ReadLittleEndian(file, offset + CommandSizeOffset);
        }

        return null;
    }

    static int GetCommandsEnd(byte[] file) => HeaderSize + (int)ReadLittleEndian(file, CommandsSizeField);

    static uint ReadBigEndian(byte[] file, int offset) => BinaryPrimitives.ReadUInt32BigEndian(file.AsSpan(offset));

    static uint ReadLittleEndian(byte[] file, int offset) => BinaryPrimitives.ReadUInt32LittleEndian(file.AsSpan(offset));

    static void WriteLittleEndian(byte[] file, int offset, params int[] numbers)
    {
        for (int i = 0; i < numbers.Length; i++) BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan(offset + 4 * i), numbers[i]);
    }

    static byte[] CreateBlob(uint kind, byte[] content) => [.. ToBigEndian(kind, (uint)content.Length + 8), .. content];

    static byte[] ToBigEndian(params uint[] numbers)
    {
        byte[] bytes = new byte[4 * numbers.Length];
        for (int i = 0; i < numbers.Length; i++) BinaryPrimitives.WriteUInt32BigEndian(bytes.AsSpan(4 * i), numbers[i]);
        return bytes;
    }

    static XElement CreateRule(string? kind, int weight) => (kind, weight) switch
    {
        (null, 1) => new XElement("true"),
        (null, _) => CreateDictionary(("weight", new XElement("real", weight))),
        _ => CreateDictionary((kind, new XElement("true")), ("weight", new XElement("real", weight))),
    };

    static XElement CreateData(byte[] bytes) => new("data", Convert.ToBase64String(bytes));

    static XElement CreateDictionary(params (string Key, XElement Value)[] entries) =>
        new("dict", entries.SelectMany(entry => (XElement[])[new XElement("key", entry.Key), entry.Value]));
}

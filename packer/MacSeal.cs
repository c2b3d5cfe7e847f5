using System.Buffers.Binary;
using System.Security.Cryptography;
using System.Text;
using System.Xml.Linq;

namespace Velmira.Packer;

/// <summary>
/// Signs a Mac application with all that lies in it, without a certificate. Where only the program is signed, macOS calls a
/// downloaded application damaged and offers no way to open it.
/// </summary>
static class MacSeal
{
    const uint UniversalMagic = 0xCAFEBABE, MachOMagic = 0xFEEDFACF;
    const int HeaderSize = 32, ExecutableType = 2, SegmentCommand = 0x19, SignatureCommand = 0x1D;
    const int PageSize = 4096, MemoryPageSize = 16384, HashSize = 32;

    /// <summary>Apple's own: macOS takes none that leave out more.</summary>
    static readonly (string Files, string? Kind, int Weight)[] resourceRules =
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

    /// <param name="program">Its path in the application.</param>
    public static void Close(string program)
    {
        string programFolder = Path.GetDirectoryName(Path.GetFullPath(program))!, contentsFolder = Path.GetDirectoryName(programFolder)!;
        byte[] code = File.ReadAllBytes(program), noHash = new byte[HashSize];
        var libraries = Directory.GetFiles(programFolder).Where(file => Path.GetFileName(file) != Path.GetFileName(program)).Select(file =>
        {
            byte[] hash = SignFile(file, ExtractProcessor(File.ReadAllBytes(file), processor: ReadLittleEndian(code, 4)), noHash, noHash);
            return (GetName(file), CreateDictionary(("cdhash", CreateData(hash)), ("requirement", new XElement("string", $"cdhash H\"{Convert.ToHexStringLower(hash)}\""))));
        });
        var resources = Directory.GetFiles(Path.Combine(contentsFolder, "Resources"), "*", SearchOption.AllDirectories).Select(file => (Name: GetName(file), Bytes: File.ReadAllBytes(file))).ToArray();
        var list = CreateDictionary(
            // For very old systems; Apple's own tools still write them.
            ("files", CreateDictionary([.. resources.Select(file => (file.Name, CreateData(SHA1.HashData(file.Bytes))))])),
            ("files2", CreateDictionary([.. libraries, .. resources.Select(file => (file.Name, CreateDictionary(("hash2", CreateData(SHA256.HashData(file.Bytes))))))])),
            ("rules", CreateDictionary(("^Resources/", CreateRule(null, 1)), ("^version.plist$", CreateRule(null, 1)))),
            ("rules2", CreateDictionary([.. resourceRules.Select(rule => (rule.Files, CreateRule(rule.Kind, rule.Weight)))])));
        string seal = Path.Combine(contentsFolder, "_CodeSignature/CodeResources");
        Directory.CreateDirectory(Path.GetDirectoryName(seal)!);
        var type = new XDocumentType("plist", "-//Apple//DTD PLIST 1.0//EN", "http://www.apple.com/DTDs/PropertyList-1.0.dtd", null);
        File.WriteAllText(seal, $"<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n{type}\n{new XElement("plist", new XAttribute("version", "1.0"), list)}\n");
        SignFile(program, code, HashFile(Path.Combine(contentsFolder, "Info.plist")), HashFile(seal));

        string GetName(string file) => Path.GetRelativePath(contentsFolder, file).Replace('\\', '/');
        static byte[] HashFile(string file) => SHA256.HashData(File.ReadAllBytes(file));
    }

    /// <summary>Libraries come for old and new Macs in one file. Each part would need a signature.</summary>
    static byte[] ExtractProcessor(byte[] file, uint processor)
    {
        if (ReadBigEndian(file, 0) != UniversalMagic) return file;
        int entry = Enumerable.Range(0, (int)ReadBigEndian(file, 4)).Select(i => 8 + 20 * i).First(at => ReadBigEndian(file, at) == processor);
        return file.AsSpan((int)ReadBigEndian(file, entry + 8), (int)ReadBigEndian(file, entry + 12)).ToArray();
    }

    /// <summary>Writes a program or library with a new signature at its end, and returns the hash by which macOS knows it.</summary>
    static byte[] SignFile(string path, byte[] file, byte[] infoHash, byte[] sealHash)
    {
        if (ReadLittleEndian(file, 0) != MachOMagic) throw new ContentError(path, "lies among the programs of a Mac application, but is none");
        int signatureCommand = FindCommand(file, SignatureCommand), linkEditSegment = FindCommand(file, SegmentCommand, "__LINKEDIT"), textSegment = FindCommand(file, SegmentCommand, "__TEXT");
        int commandsSize = (int)ReadLittleEndian(file, 20);
        if (signatureCommand == HeaderSize + commandsSize)
        {
            // Libraries for older Macs come unsigned.
            if (file.AsSpan(signatureCommand, 16).ContainsAnyExcept((byte)0)) throw new ContentError(path, "has no room for a signature");
            Write(16, (int)ReadLittleEndian(file, 16) + 1, commandsSize + 16);
            Write(signatureCommand, SignatureCommand, 16, (file.Length + 15) / 16 * 16);
        }
        int signatureOffset = (int)ReadLittleEndian(file, signatureCommand + 8), pageCount = (signatureOffset + PageSize - 1) / PageSize;
        Array.Resize(ref file, signatureOffset);
        byte[] name = Encoding.UTF8.GetBytes(Path.GetFileName(path) + '\0');
        byte[] requirements = CreateBlob(0xFADE0C01, ToBigEndian(0)), certificate = CreateBlob(0xFADE0B01, []);
        const int NameOffset = 88, SpecialHashes = 3;
        int hashOffset = NameOffset + name.Length + SpecialHashes * HashSize, directorySize = hashOffset + pageCount * HashSize;
        int directoryOffset = 12 + 3 * 8, signatureSize = directoryOffset + directorySize + requirements.Length + certificate.Length;

        // The hashes cover these, too.
        Write(signatureCommand + 12, signatureSize);
        long linkEditSize = signatureOffset + signatureSize - BinaryPrimitives.ReadInt64LittleEndian(file.AsSpan(linkEditSegment + 40));
        BinaryPrimitives.WriteInt64LittleEndian(file.AsSpan(linkEditSegment + 32), (linkEditSize + MemoryPageSize - 1) / MemoryPageSize * MemoryPageSize);
        BinaryPrimitives.WriteInt64LittleEndian(file.AsSpan(linkEditSegment + 48), linkEditSize);

        byte[] directory = CreateBlob(0xFADE0C02,
        [
            // Version, "without a certificate", places and numbers of hashes, their kind (SHA-256 of 4096 bytes).
            .. ToBigEndian(0x20400, 2, (uint)hashOffset, NameOffset, SpecialHashes, (uint)pageCount, (uint)signatureOffset, 0x2002000C, 0, 0, 0, 0, 0, 0),
            // The code lies at the beginning; whether it is that of a program.
            .. ToBigEndian(0, 0, 0, ReadLittleEndian(file, textSegment + 48), 0, ReadLittleEndian(file, 12) == ExecutableType ? 1u : 0),
            .. name, .. sealHash, .. SHA256.HashData(requirements), .. infoHash,
            .. Enumerable.Range(0, pageCount).SelectMany(page => SHA256.HashData(file.AsSpan(page * PageSize, Math.Min(PageSize, signatureOffset - page * PageSize)))),
        ]);
        using FileStream signed = File.OpenWrite(path);
        signed.Write(file);
        signed.Write(ToBigEndian(0xFADE0CC0, (uint)signatureSize, 3, 0, (uint)directoryOffset, 2, (uint)(directoryOffset + directorySize), 0x10000, (uint)(directoryOffset + directorySize + requirements.Length)));
        foreach (byte[] part in (byte[][])[directory, requirements, certificate]) signed.Write(part);
        signed.SetLength(signed.Position);
        return SHA256.HashData(directory)[..20];

        void Write(int at, params int[] numbers)
        {
            foreach (int number in numbers) BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan((at += 4) - 4), number);
        }
    }

    /// <summary>Where a load command begins, of the segments the one with this name; or the end of them all.</summary>
    static int FindCommand(byte[] file, int kind, string name = "")
    {
        int at = HeaderSize, end = at + (int)ReadLittleEndian(file, 20);
        while (at < end && !(ReadLittleEndian(file, at) == kind && file.AsSpan(at + 8).StartsWith(Encoding.ASCII.GetBytes(name)))) at += (int)ReadLittleEndian(file, at + 4);
        return at;
    }

    static uint ReadBigEndian(byte[] file, int offset) => BinaryPrimitives.ReadUInt32BigEndian(file.AsSpan(offset));

    static uint ReadLittleEndian(byte[] file, int offset) => BinaryPrimitives.ReadUInt32LittleEndian(file.AsSpan(offset));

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

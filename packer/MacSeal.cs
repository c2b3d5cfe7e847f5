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
    const uint SeveralProcessors = 0xCAFEBABE, OneProcessor = 0xFEEDFACF;
    const int Head = 32, Program = 2, Segment = 0x19, Signature = 0x1D;
    const int Page = 4096, MemoryPage = 16384, HashSize = 32;

    /// <summary>Apple's own: macOS takes none that leave out more.</summary>
    static readonly (string Files, string? Kind, int Weight)[] rules =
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
        string programs = Path.GetDirectoryName(Path.GetFullPath(program))!, contents = Path.GetDirectoryName(programs)!;
        byte[] code = File.ReadAllBytes(program), none = new byte[HashSize];
        var libraries = Directory.GetFiles(programs).Where(file => Path.GetFileName(file) != Path.GetFileName(program)).Select(file =>
        {
            byte[] hash = Sign(file, Part(File.ReadAllBytes(file), processor: Little(code, 4)), none, none);
            return (NameOf(file), Dictionary(("cdhash", Data(hash)), ("requirement", new XElement("string", $"cdhash H\"{Convert.ToHexStringLower(hash)}\""))));
        });
        var others = Directory.GetFiles(Path.Combine(contents, "Resources"), "*", SearchOption.AllDirectories).Select(file => (Name: NameOf(file), Bytes: File.ReadAllBytes(file))).ToArray();
        var list = Dictionary(
            // For very old systems; Apple's own tools still write them.
            ("files", Dictionary([.. others.Select(file => (file.Name, Data(SHA1.HashData(file.Bytes))))])),
            ("files2", Dictionary([.. libraries, .. others.Select(file => (file.Name, Dictionary(("hash2", Data(SHA256.HashData(file.Bytes))))))])),
            ("rules", Dictionary(("^Resources/", Rule(null, 1)), ("^version.plist$", Rule(null, 1)))),
            ("rules2", Dictionary([.. rules.Select(rule => (rule.Files, Rule(rule.Kind, rule.Weight)))])));
        string seal = Path.Combine(contents, "_CodeSignature/CodeResources");
        Directory.CreateDirectory(Path.GetDirectoryName(seal)!);
        var type = new XDocumentType("plist", "-//Apple//DTD PLIST 1.0//EN", "http://www.apple.com/DTDs/PropertyList-1.0.dtd", null);
        File.WriteAllText(seal, $"<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n{type}\n{new XElement("plist", new XAttribute("version", "1.0"), list)}\n");
        Sign(program, code, HashOf(Path.Combine(contents, "Info.plist")), HashOf(seal));

        string NameOf(string file) => Path.GetRelativePath(contents, file).Replace('\\', '/');
        static byte[] HashOf(string file) => SHA256.HashData(File.ReadAllBytes(file));
    }

    /// <summary>Libraries come for old and new Macs in one file. Each part would need a signature.</summary>
    static byte[] Part(byte[] file, uint processor)
    {
        if (Big(file, 0) != SeveralProcessors) return file;
        int part = Enumerable.Range(0, (int)Big(file, 4)).Select(i => 8 + 20 * i).First(at => Big(file, at) == processor);
        return file.AsSpan((int)Big(file, part + 8), (int)Big(file, part + 12)).ToArray();
    }

    /// <summary>Writes a program or library with a new signature at its end, and returns the hash by which macOS knows it.</summary>
    static byte[] Sign(string path, byte[] file, byte[] info, byte[] seal)
    {
        if (Little(file, 0) != OneProcessor) throw new ContentError(path, "lies among the programs of a Mac application, but is none");
        int command = Command(file, Signature), end = Command(file, Segment, "__LINKEDIT"), text = Command(file, Segment, "__TEXT");
        int commands = (int)Little(file, 20);
        if (command == Head + commands)
        {
            // Libraries for older Macs come unsigned.
            if (file.AsSpan(command, 16).ContainsAnyExcept((byte)0)) throw new ContentError(path, "has no room for a signature");
            Write(16, (int)Little(file, 16) + 1, commands + 16);
            Write(command, Signature, 16, (file.Length + 15) / 16 * 16);
        }
        int start = (int)Little(file, command + 8), pages = (start + Page - 1) / Page;
        Array.Resize(ref file, start);
        byte[] name = Encoding.UTF8.GetBytes(Path.GetFileName(path) + '\0');
        byte[] requirements = Blob(0xFADE0C01, Numbers(0)), certificate = Blob(0xFADE0B01, []);
        const int NamePlace = 88, Slots = 3;
        int hashes = NamePlace + name.Length + Slots * HashSize, length = hashes + pages * HashSize;
        int first = 12 + 3 * 8, size = first + length + requirements.Length + certificate.Length;

        // The hashes cover these, too.
        Write(command + 12, size);
        long last = start + size - BinaryPrimitives.ReadInt64LittleEndian(file.AsSpan(end + 40));
        BinaryPrimitives.WriteInt64LittleEndian(file.AsSpan(end + 32), (last + MemoryPage - 1) / MemoryPage * MemoryPage);
        BinaryPrimitives.WriteInt64LittleEndian(file.AsSpan(end + 48), last);

        byte[] directory = Blob(0xFADE0C02,
        [
            // Version, "without a certificate", places and numbers of hashes, their kind (SHA-256 of 4096 bytes).
            .. Numbers(0x20400, 2, (uint)hashes, NamePlace, Slots, (uint)pages, (uint)start, 0x2002000C, 0, 0, 0, 0, 0, 0),
            // The code lies at the beginning; whether it is that of a program.
            .. Numbers(0, 0, 0, Little(file, text + 48), 0, Little(file, 12) == Program ? 1u : 0),
            .. name, .. seal, .. SHA256.HashData(requirements), .. info,
            .. Enumerable.Range(0, pages).SelectMany(page => SHA256.HashData(file.AsSpan(page * Page, Math.Min(Page, start - page * Page)))),
        ]);
        using FileStream signed = File.OpenWrite(path);
        signed.Write(file);
        signed.Write(Numbers(0xFADE0CC0, (uint)size, 3, 0, (uint)first, 2, (uint)(first + length), 0x10000, (uint)(first + length + requirements.Length)));
        foreach (byte[] part in (byte[][])[directory, requirements, certificate]) signed.Write(part);
        signed.SetLength(signed.Position);
        return SHA256.HashData(directory)[..20];

        void Write(int at, params int[] numbers)
        {
            foreach (int number in numbers) BinaryPrimitives.WriteInt32LittleEndian(file.AsSpan((at += 4) - 4), number);
        }
    }

    /// <summary>Where a load command begins, of the segments the one with this name; or the end of them all.</summary>
    static int Command(byte[] file, int kind, string name = "")
    {
        int at = Head, end = at + (int)Little(file, 20);
        while (at < end && !(Little(file, at) == kind && file.AsSpan(at + 8).StartsWith(Encoding.ASCII.GetBytes(name)))) at += (int)Little(file, at + 4);
        return at;
    }

    static uint Big(byte[] file, int at) => BinaryPrimitives.ReadUInt32BigEndian(file.AsSpan(at));

    static uint Little(byte[] file, int at) => BinaryPrimitives.ReadUInt32LittleEndian(file.AsSpan(at));

    static byte[] Blob(uint kind, byte[] content) => [.. Numbers(kind, (uint)content.Length + 8), .. content];

    static byte[] Numbers(params uint[] numbers)
    {
        byte[] bytes = new byte[4 * numbers.Length];
        for (int i = 0; i < numbers.Length; i++) BinaryPrimitives.WriteUInt32BigEndian(bytes.AsSpan(4 * i), numbers[i]);
        return bytes;
    }

    static XElement Rule(string? kind, int weight) => (kind, weight) switch
    {
        (null, 1) => new XElement("true"),
        (null, _) => Dictionary(("weight", new XElement("real", weight))),
        _ => Dictionary((kind, new XElement("true")), ("weight", new XElement("real", weight))),
    };

    static XElement Data(byte[] bytes) => new("data", Convert.ToBase64String(bytes));

    static XElement Dictionary(params (string Key, XElement Value)[] entries) =>
        new("dict", entries.SelectMany(entry => (XElement[])[new XElement("key", entry.Key), entry.Value]));
}

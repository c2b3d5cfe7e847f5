using System.Xml.Linq;

namespace Platform;

/// <summary>A texture that contains many sprites.</summary>
public sealed class Atlas
{
    readonly Dictionary<string, SpriteInfo> spritesByName;

    Atlas(Texture texture, float scale, SpriteInfo[] sprites)
    {
        Texture = texture;
        Scale = scale;
        Sprites = sprites;
        spritesByName = sprites.ToDictionary(static s => s.Name);
    }

    /// <summary>Sorted by name.</summary>
    public SpriteInfo[] Sprites { get; }

    internal Texture Texture { get; }

    /// <summary>Pixels per unit.</summary>
    internal float Scale { get; }

    /// <summary>Starts decoding the texture, so that it is ready for the next screen.</summary>
    public void Prepare() => Texture.Prepare();

    internal SpriteInfo? Find(string? name) => name == null ? null : spritesByName.GetValueOrDefault(name);

    /// <summary>Reads an <c>.atlas.xml</c> file, which lists the sprites and names the texture.</summary>
    internal static Atlas Read(byte[] file, Func<string, Texture> loadTexture)
    {
        using var stream = new MemoryStream(file);
        var root = XDocument.Load(stream).Root!;
        float scale = root.Attribute("Scale") is { } attribute ? float.Parse(attribute.Value) : 1;
        var texture = loadTexture((string?)root.Attribute("Picture") ?? "");
        var sprites = root.Elements("Sprite").Select(element => ReadSprite(element, scale));
        return new Atlas(texture, scale, sprites.OrderBy(static s => s.Name, StringComparer.Ordinal).ToArray());
    }

    static SpriteInfo ReadSprite(XElement element, float scale)
    {
        var rect = ParseNumbers(element, "Rect");
        var border = ParseNumbers(element, "Border");

        return new SpriteInfo
        {
            Name = (string?)element.Attribute("Name") ?? "",
            Width = (int)MathF.Round(rect[2] / scale),
            Height = (int)MathF.Round(rect[3] / scale),
            PixelRect = (rect[0], rect[1], rect[2], rect[3]),
            Border = (border[0], border[1], border[2], border[3]),
        };
    }

    static int[] ParseNumbers(XElement sprite, string name) => sprite.Attribute(name) is { } attribute
        ? attribute.Value.Split(' ').Select(static n => int.Parse(n)).ToArray()
        : [0, 0, 0, 0];
}

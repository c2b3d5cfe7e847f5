using System.Text;

namespace Platform;

/// <summary>A text or binary file.</summary>
public sealed class TextAsset
{
    string? text;

    internal TextAsset(byte[] bytes) => Bytes = bytes;

    public byte[] Bytes { get; }

    /// <summary>The content, decoded as UTF-8.</summary>
    public string Text => text ??= Encoding.UTF8.GetString(Bytes).TrimStart('\uFEFF');
}

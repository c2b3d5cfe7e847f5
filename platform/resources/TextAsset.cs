using System.Text;

namespace Platform;

/// <summary>A file as it is.</summary>
public sealed class TextAsset
{
    string? text;

    internal TextAsset(byte[] bytes) => Bytes = bytes;

    public byte[] Bytes { get; }

    /// <summary>The bytes as UTF-8.</summary>
    public string Text => text ??= Encoding.UTF8.GetString(Bytes).TrimStart('\uFEFF');
}

using System.Text;

namespace Velmira.Tests;

/// <summary>The content as the build left it.</summary>
static class BuiltContent
{
    /// <summary>The repository.</summary>
    public static string Root { get; } = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../.."));

    public static string Folder { get; } = Path.Combine(Root, "artifacts/content");

    public static Bundle Open(string name) => Bundle.Open(File.ReadAllBytes(Path.Combine(Folder, "Bundles", name + ".assetBundle")))!;

    public static byte[] Decipher(byte[] data) => Rijndael256.Decrypt(data, Encoding.UTF8.GetBytes(Settings.DataKey), Encoding.UTF8.GetBytes(Settings.DataVector));
}

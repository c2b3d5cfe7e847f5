using System.Text;

namespace Velmira.Tests;

/// <summary>The bundles as the build left them, without a server between.</summary>
internal static class BuiltContent
{
    public static string Folder { get; } = Find();

    public static Bundle Open(string name) => Bundle.Open(File.ReadAllBytes(Path.Combine(Folder, "Bundles", name + ".assetBundle")));

    public static byte[] Decipher(byte[] data) => Rijndael256.Decrypt(data, Encoding.UTF8.GetBytes(Settings.DataKey), Encoding.UTF8.GetBytes(Settings.DataVector));

    private static string Find()
    {
        string? folder = AppContext.BaseDirectory;
        while (folder != null && !Directory.Exists(Path.Combine(folder, "content", "Bundles"))) folder = Path.GetDirectoryName(folder);
        return Path.Combine(folder ?? throw new DirectoryNotFoundException("The content is not built."), "content");
    }
}

using System.Text;
using NVorbis;

namespace Velmira.Tests;

/// <summary>Reads the content that the build has created.</summary>
static class BuiltContent
{
    /// <summary>Root folder of the repository.</summary>
    public static string Root { get; } = Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../.."));

    public static string Folder { get; } = Path.Combine(Root, "artifacts/content");

    /// <summary>Sample rate of all sounds, in Hz.</summary>
    public const int SampleRate = 44100;

    public static Bundle Open(string name) => Bundle.Open(File.ReadAllBytes(Path.Combine(Folder, "Bundles", name + ".assetBundle")))!;

    public static byte[] Decrypt(byte[] data) =>
        Rijndael256.Decrypt(data, Encoding.UTF8.GetBytes(Settings.DataKey), Encoding.UTF8.GetBytes(Settings.DataVector));

    /// <summary>Returns the samples of a sound's left channel for the given number of seconds.</summary>
    public static float[] ReadSamples(string sound, int seconds)
    {
        using var file = new VorbisReader(Path.Combine(Root, $"content/sounds/{sound}.ogg"));
        float[] samples = new float[seconds * SampleRate * file.Channels];
        file.ReadSamples(samples, 0, samples.Length);
        return [.. samples.Where((_, i) => i % file.Channels == 0)];
    }
}

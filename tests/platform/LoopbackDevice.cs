using System.Runtime.InteropServices;

namespace Velmira.Tests;

/// <summary>A virtual audio device. Playback advances only when the test reads samples.</summary>
sealed class LoopbackDevice : IDisposable
{
    // Names and values of OpenAL context attributes.
    const int Channels = 0x1990, Stereo = 0x1501, SampleType = 0x1991, Short = 0x1402, Frequency = 0x1007;

    readonly nint device;

    internal LoopbackDevice()
    {
        AudioDevice.Load();
        device = Open(null);
        AudioDevice.SwitchTo(CreateContext(device, [Channels, Stereo, SampleType, Short, Frequency, 44100, 0]));
    }

    public void Dispose() => AudioDevice.SwitchTo(0);

    /// <summary>Returns the next samples of both channels, interleaved.</summary>
    internal short[] ReadSamples(int count)
    {
        short[] samples = new short[count * 2];
        Render(device, samples, count);
        return samples;
    }

    [DllImport("openal", EntryPoint = "alcLoopbackOpenDeviceSOFT")]
    static extern nint Open(string? name);

    [DllImport("openal", EntryPoint = "alcCreateContext")]
    static extern nint CreateContext(nint device, int[] settings);

    [DllImport("openal", EntryPoint = "alcRenderSamplesSOFT")]
    static extern void Render(nint device, short[] samples, int count);
}

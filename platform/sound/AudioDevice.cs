using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Silk.NET.Core.Contexts;
using Silk.NET.OpenAL;
using AlDevice = Silk.NET.OpenAL.Device;

namespace Platform;

/// <summary>
/// The sound output: the system's device. Without a window, while none is found and when the machine has none, sounds pass
/// unheard by the clock of the frames, so nothing waits for hardware.
/// </summary>
static unsafe partial class AudioDevice
{
    const int SampleRate = 44100;
    const int Frequency = 0x1007;
    const int DirectChannels = 0x1033;
    const int Connected = 0x313;
    const int DeviceClock = 0x1600;
    const int OffsetAndLatency = 0x1201;
    const int PlaybackDevice = 0x19D4;
    const int DefaultDeviceChanged = 0x19D6;

    /// <summary>
    /// A device that plays nothing for longer is asleep, or its sound server is. Then sounds pass unheard: a song that stands
    /// still is taken from its player.
    /// </summary>
    const int MaxStalledFrames = 60;

    /// <summary>Nanoseconds. Less than this also a sleeping device takes, to have it ready.</summary>
    const long MinPlayedTime = 200_000_000;

    static readonly List<AudioSource> Sources = [];
    static readonly Lock DeviceLock = new();

    static AL al;
    static ALContext context;

    /// <summary>Null while nothing is heard.</summary>
    static AlDevice* device;

    /// <summary>
    /// Looks for a device and gives its context, or 0. No frame waits for it: the system's sound server may take its time, or
    /// never answer.
    /// </summary>
    static Task<nint>? search;

    /// <summary>The system plays on another device now. It tells so on a thread of its own.</summary>
    static volatile bool hasDefaultDeviceChanged;

    static delegate* unmanaged[Cdecl]<uint, int, void*, int, int, void> setBufferMemory;
    static delegate* unmanaged[Cdecl]<uint, int, double*, void> getSourceValues;
    static delegate* unmanaged[Cdecl]<AlDevice*, int, int, long*, void> getDeviceValue;
    static delegate* unmanaged[Cdecl]<AlDevice*, void> pauseDevice;
    static delegate* unmanaged[Cdecl]<AlDevice*, void> resumeDevice;

    /// <summary>
    /// Does what <see cref="SetPaused"/> was last called for. Neither the window nor a frame waits for it: the sound server may take
    /// its time here, too.
    /// </summary>
    static Task pauseTask = Task.CompletedTask;

    static long previousFrameTime;

    /// <summary>What <see cref="GetPlayedTime"/> told last, and the frame in which that was new.</summary>
    static (long? Time, int Frame) lastProgress;

    /// <summary>Told the name of every clip that begins.</summary>
    internal static Action<string>? ClipStarted { get; set; }

    /// <summary>Nobody hears the sounds, and their positions follow the frames exactly.</summary>
    internal static bool IsSilent => device == null;

    /// <summary>Another one once the sound has moved to a device that knows no buffer of the last.</summary>
    internal static int DeviceNumber { get; private set; }

    /// <summary>When the present frame was due, in ticks of <see cref="Stopwatch"/>. The window tells it.</summary>
    internal static long FrameTime { get; set; }

    /// <summary>Seconds between the times at which the last frame and this one were due, with those that were left out.</summary>
    internal static double ElapsedSeconds { get; private set; }

    /// <summary>Takes no time, unlike the device.</summary>
    /// <exception cref="DllNotFoundException"/>
    internal static void Load()
    {
        SuppressAlsaErrors();
        nint library = NativeLibrary.Load("openal", typeof(AudioDevice).Assembly, null);
        var names = new LamdaNativeContext(name => NativeLibrary.TryGetExport(library, name, out nint address) ? address : 0);
        (al, context) = (new AL(names), new ALContext(names));
        setBufferMemory = (delegate* unmanaged[Cdecl]<uint, int, void*, int, int, void>)al.GetProcAddress("alBufferDataStatic");
        getSourceValues = (delegate* unmanaged[Cdecl]<uint, int, double*, void>)al.GetProcAddress("alGetSourcedvSOFT");
        getDeviceValue = (delegate* unmanaged[Cdecl]<AlDevice*, int, int, long*, void>)context.GetProcAddress(null, "alcGetInteger64vSOFT");
        pauseDevice = (delegate* unmanaged[Cdecl]<AlDevice*, void>)context.GetProcAddress(null, "alcDevicePauseSOFT");
        resumeDevice = (delegate* unmanaged[Cdecl]<AlDevice*, void>)context.GetProcAddress(null, "alcDeviceResumeSOFT");
        if (!OperatingSystem.IsLinux())
            ListenForChanges();
    }

    /// <summary>Looks for the device while the window does other things, so that the first sound is heard from its beginning.</summary>
    internal static void BeginSearch()
    {
        search = Task.Run(OpenDevice);
        AppDomain.CurrentDomain.ProcessExit += static (_, _) =>
        {
            // The library would be taken down under the thread that still looks for a device, and crash there.
            if (search is { IsCompleted: false } && !OperatingSystem.IsWindows())
                ExitAtOnce(Environment.ExitCode);
        };
    }

    /// <summary>Reads every position once.</summary>
    internal static void BeginFrame()
    {
        ElapsedSeconds = Stopwatch.GetElapsedTime(previousFrameTime, FrameTime).TotalSeconds;
        previousFrameTime = FrameTime;
        if (!pauseTask.IsCompleted)
            return;
        UpdateDevice();
        for (int i = Sources.Count - 1; i >= 0; i--)
            Sources[i].UpdatePosition();
    }

    /// <summary>Holds everything that plays, or lets it go on from there.</summary>
    internal static void SetPaused(bool paused)
    {
        // Unheard sounds are held with the frames.
        if (IsSilent)
            return;
        var current = device;
        pauseTask = pauseTask.ContinueWith(_ => (paused ? pauseDevice : resumeDevice)(current), TaskScheduler.Default);
    }

    internal static void StopAll(AudioClip? clip = null)
    {
        foreach (var source in Sources.ToArray())
        {
            if (clip is null || ReferenceEquals(source.Clip, clip))
                source.Stop();
        }
    }

    internal static void Add(AudioSource source)
    {
        if (!Sources.Contains(source))
            Sources.Add(source);
    }

    internal static void Remove(AudioSource source) => Sources.Remove(source);

    /// <summary>A voice that plays the memory of a sound; 0 when the device has no more.</summary>
    internal static uint CreateVoice(uint buffer)
    {
        uint voice = al.GenSource();
        if (voice == 0)
        {
            Log.Line("More sounds at once than the sound device can play.");
            return 0;
        }
        al.SetSourceProperty(voice, SourceInteger.Buffer, (int)buffer);
        al.SetSourceProperty(voice, (SourceInteger)DirectChannels, 1);
        return voice;
    }

    internal static void End(uint voice)
    {
        al.SourceStop(voice);
        al.SetSourceProperty(voice, SourceInteger.Buffer, 0);
        al.DeleteSource(voice);
    }

    internal static void Play(uint voice) => al.SourcePlay(voice);

    internal static void Pause(uint voice) => al.SourcePause(voice);

    internal static void SetVolume(uint voice, float volume) =>
        al.SetSourceProperty(voice, SourceFloat.Gain, volume);

    internal static void SetPitch(uint voice, float pitch) =>
        al.SetSourceProperty(voice, SourceFloat.Pitch, Math.Max(pitch, 0.01f));

    internal static void SetLoop(uint voice, bool loop) =>
        al.SetSourceProperty(voice, SourceBoolean.Looping, loop);

    internal static void SetPosition(uint voice, int sample) =>
        al.SetSourceProperty(voice, SourceInteger.SampleOffset, sample);

    /// <summary>
    /// The second of the sound that is heard when the frame is due: below 0 while its beginning is still on the way to
    /// the ear, and null when all of it has been mixed.
    /// </summary>
    internal static double? Position(uint voice, float pitch)
    {
        double* offsetAndLatency = stackalloc double[2];
        getSourceValues(voice, OffsetAndLatency, offsetAndLatency);
        double delay = offsetAndLatency[1] + Stopwatch.GetElapsedTime(FrameTime).TotalSeconds;
        al.GetSourceProperty(voice, GetSourceInteger.SourceState, out int state);
        return state == (int)SourceState.Stopped ? null : offsetAndLatency[0] - (delay * pitch);
    }

    /// <summary>A buffer that plays the given memory itself, which may still be filled meanwhile.</summary>
    internal static uint CreateBuffer(void* memory, int bytes, int rate)
    {
        uint buffer = al.GenBuffer();
        setBufferMemory(buffer, (int)BufferFormat.Stereo16, memory, bytes, rate);
        return buffer;
    }

    /// <param name="number">That of the device for which it was made: others give the same names to buffers of their own.</param>
    internal static void DeleteBuffer(uint buffer, int number)
    {
        // Also called by the collector, on its own thread.
        using var scope = DeviceLock.EnterScope();
        if (number == DeviceNumber)
            al.DeleteBuffer(buffer);
    }

    /// <summary>
    /// When headphones are put on or pulled out, the sound goes on where the system plays it now. While there is no device at
    /// all, songs and games go on in silence, until somebody can hear them.
    /// </summary>
    static void UpdateDevice()
    {
        if (search is { IsCompleted: true })
        {
            nint newContext = search.Result;
            search = null;
            if (newContext != 0)
                SwitchTo(newContext);
        }
        // While a device is looked for, the library would not answer.
        if (search != null || Sources.Count == 0)
            return;
        bool isLost = !IsSilent && !IsDevicePlaying();
        if (isLost)
            SwitchTo(0);
        if (Platform.Device.HasWindow && (hasDefaultDeviceChanged || isLost || (IsSilent && Clock.Frame % 60 == 0)))
        {
            hasDefaultDeviceChanged = false;
            search = Task.Run(OpenDevice);
        }
    }

    static bool IsDevicePlaying()
    {
        long? time = GetPlayedTime(device);
        if (time != lastProgress.Time)
            lastProgress = (time, Clock.Frame);
        return time != null && Clock.Frame - lastProgress.Frame <= MaxStalledFrames;
    }

    /// <summary>The nanoseconds that a device has taken from the library; null when it is no longer connected.</summary>
    static long? GetPlayedTime(AlDevice* device)
    {
        int connected;
        context.GetContextProperty(device, (GetContextInteger)Connected, 1, &connected);
        long time;
        getDeviceValue(device, DeviceClock, 1, &time);
        return connected == 0 ? null : time;
    }

    /// <summary>What plays goes on there, from the same place.</summary>
    /// <param name="newContext">The context of a device; 0 when the last has gone.</param>
    internal static void SwitchTo(nint newContext)
    {
        var playing = Sources.FindAll(static source => source.IsPlaying);
        foreach (var source in Sources.ToArray())
            source.Release();
        var previous = device;
        using (DeviceLock.EnterScope())
        {
            context.MakeContextCurrent((Context*)newContext);
            device = newContext == 0 ? null : context.GetContextsDevice((Context*)newContext);
            DeviceNumber++;
        }
        lastProgress = (0, Clock.Frame);
        playing.ForEach(static source => source.Resume());
        // Some devices take their time for it. Their context goes with them: destroyed by itself, it would hold up the next frame.
        if (previous != null)
            Task.Run(() => context.CloseDevice(previous));
    }

    /// <summary>The device on which the system plays, as soon as it does; 0 when there is none.</summary>
    static nint OpenDevice()
    {
        var newDevice = context.OpenDevice("");
        if (newDevice == null)
            return 0;
        // Not the rate of a headset for calls: sped up that far, looped sound makes the library write beyond its own memory.
        int[] settings = [Frequency, SampleRate, 0];
        Context* newContext;
        fixed (int* list = settings)
            newContext = context.CreateContext(newDevice, list);
        long? time = null;
        while (newContext != null && !hasDefaultDeviceChanged && (time = GetPlayedTime(newDevice)) < MinPlayedTime)
            Thread.Sleep(10);
        if (time >= MinPlayedTime)
            return (nint)newContext;
        context.CloseDevice(newDevice);
        return 0;
    }

    /// <summary>The library stays with the device that it opened. Only on Linux the sound server moves what plays by itself, without a gap.</summary>
    static void ListenForChanges()
    {
        var setListener = (delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<int, int, nint, int, nint, nint, void>, nint, void>)
            context.GetProcAddress(null, "alcEventCallbackSOFT");
        var listen = (delegate* unmanaged[Cdecl]<int, int*, byte, byte>)context.GetProcAddress(null, "alcEventControlSOFT");
        int kind = DefaultDeviceChanged;
        setListener(&OnChange, 0);
        _ = listen(1, &kind, 1);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void OnChange(int kind, int deviceKind, nint device, int length, nint message, nint data)
    {
        if (deviceKind == PlaybackDevice)
            hasDefaultDeviceChanged = true;
    }

    [LibraryImport("libc", EntryPoint = "_exit")]
    private static partial void ExitAtOnce(int code);

    /// <summary>On a Linux machine without a sound card its sound library would fill the console with complaints.</summary>
    static void SuppressAlsaErrors()
    {
        if (OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libasound.so.2", out nint alsa)
            && NativeLibrary.TryGetExport(alsa, "snd_lib_error_set_handler", out nint setHandler))
        {
            delegate* unmanaged[Cdecl]<nint, int, nint, int, nint, void> ignore = &Ignore;
            _ = ((delegate* unmanaged[Cdecl]<void*, int>)setHandler)(ignore);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Ignore(nint file, int line, nint function, int error, nint text)
    {
    }
}

using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Silk.NET.Core.Contexts;
using Silk.NET.OpenAL;
using AlDevice = Silk.NET.OpenAL.Device;

namespace Platform;

/// <summary>
/// Plays sounds on the system's default device. Without a window or a device, playback is silent, and its position
/// advances with the game's frames. The game never waits for the hardware.
/// </summary>
static unsafe partial class AudioDevice
{
    const int SampleRate = 44100;

    // OpenAL constants for properties, settings and events.
    const int Frequency = 0x1007;
    const int DirectChannels = 0x1033;
    const int Connected = 0x313;
    const int DeviceClock = 0x1600;
    const int OffsetAndLatency = 0x1201;
    const int PlaybackDevice = 0x19D4;
    const int DefaultDeviceChanged = 0x19D6;

    /// <summary>
    /// If a device plays nothing for this many frames, the device or the sound server is asleep. Sounds then continue
    /// silently, so that the player can finish a song.
    /// </summary>
    const int MaxStalledFrames = 60;

    const int FramesBetweenSearches = 60;

    /// <summary>OpenAL's context for "no device".</summary>
    const nint NoContext = 0;

    /// <summary>
    /// A new device must play for this long before sounds move to it. A sleeping device never gets that far.
    /// </summary>
    const long MinPlayedNanoseconds = 200_000_000;

    static readonly List<AudioSource> Sources = [];
    static readonly Lock DeviceLock = new();

    static AL al;
    static ALContext alc;

    /// <summary>Null if there is no device. Sounds are then played silently.</summary>
    static AlDevice* device;

    /// <summary>
    /// The running search for a device, or null. Its result is a context or <see cref="NoContext"/>. It runs in the
    /// background, because the sound server may be slow or never respond.
    /// </summary>
    static Task<nint>? deviceSearch;

    /// <summary>Whether the system has switched to another device. Set by a thread of the sound library.</summary>
    static volatile bool hasDefaultDeviceChanged;

    static delegate* unmanaged[Cdecl]<uint, int, void*, int, int, void> setBufferMemory;
    static delegate* unmanaged[Cdecl]<uint, int, double*, void> getSourceValues;
    static delegate* unmanaged[Cdecl]<AlDevice*, int, int, long*, void> getDeviceValue;
    static delegate* unmanaged[Cdecl]<AlDevice*, void> pauseDevice;
    static delegate* unmanaged[Cdecl]<AlDevice*, void> resumeDevice;

    /// <summary>
    /// The most recent call that pauses or resumes the device. Runs in the background, because it can be slow.
    /// </summary>
    static Task pauseTask = Task.CompletedTask;

    static long previousFrameTime;

    /// <summary>The latest result of <see cref="GetPlayedTime"/>, and the frame in which it last changed.</summary>
    static (long? Time, int Frame) lastProgress;

    /// <summary>Called with the clip's name whenever a clip starts.</summary>
    internal static Action<string>? ClipStarted { get; set; }

    /// <summary>Whether there is no device. Playback positions then advance exactly with the game's frames.</summary>
    internal static bool IsSilent => device == null;

    /// <summary>
    /// Changes whenever sounds move to another device. Buffers created for the previous device can't be used anymore.
    /// </summary>
    internal static int DeviceGeneration { get; private set; }

    /// <summary>When the current frame was due, in ticks of <see cref="Stopwatch"/>. Set by the window.</summary>
    internal static long FrameTime { get; set; }

    /// <summary>Seconds since the previous frame that wasn't skipped.</summary>
    internal static double ElapsedSeconds { get; private set; }

    /// <summary>Loads the sound library, but doesn't open a device yet, because that can be slow.</summary>
    /// <exception cref="DllNotFoundException"/>
    internal static void Load()
    {
        SuppressAlsaErrors();
        nint library = NativeLibrary.Load("openal", typeof(AudioDevice).Assembly, null);
        var exports = new LamdaNativeContext(name => NativeLibrary.TryGetExport(library, name, out nint address) ? address : 0);
        al = new AL(exports);
        alc = new ALContext(exports);

        setBufferMemory = (delegate* unmanaged[Cdecl]<uint, int, void*, int, int, void>)al.GetProcAddress("alBufferDataStatic");
        getSourceValues = (delegate* unmanaged[Cdecl]<uint, int, double*, void>)al.GetProcAddress("alGetSourcedvSOFT");
        getDeviceValue = (delegate* unmanaged[Cdecl]<AlDevice*, int, int, long*, void>)alc.GetProcAddress(null, "alcGetInteger64vSOFT");
        pauseDevice = (delegate* unmanaged[Cdecl]<AlDevice*, void>)alc.GetProcAddress(null, "alcDevicePauseSOFT");
        resumeDevice = (delegate* unmanaged[Cdecl]<AlDevice*, void>)alc.GetProcAddress(null, "alcDeviceResumeSOFT");

        // On Linux, the sound server moves sounds to a new default device.
        if (!OperatingSystem.IsLinux())
            ListenForChanges();
    }

    /// <summary>
    /// Starts searching for a device while the window opens, so that it is ready when the first sound is played.
    /// </summary>
    internal static void BeginSearch()
    {
        deviceSearch = Task.Run(OpenContext);
        AppDomain.CurrentDomain.ProcessExit += static (_, _) => AvoidCrashAtExit();
    }

    /// <summary>
    /// Exits immediately if a device search is still running. A normal exit would unload the sound library during the
    /// search and crash.
    /// </summary>
    static void AvoidCrashAtExit()
    {
        bool isSearching = deviceSearch is { IsCompleted: false };
        if (isSearching && !OperatingSystem.IsWindows())
            ExitWithoutCleanup(Environment.ExitCode);
    }

    /// <summary>Updates the playback positions of all sounds.</summary>
    internal static void BeginFrame()
    {
        ElapsedSeconds = Stopwatch.GetElapsedTime(previousFrameTime, FrameTime).TotalSeconds;
        previousFrameTime = FrameTime;
        if (!pauseTask.IsCompleted)
            return;

        UpdateDevice();
        for (int i = Sources.Count - 1; i >= 0; i--)
            Sources[i].UpdatePlayback();
    }

    /// <summary>Pauses or resumes everything that is playing.</summary>
    internal static void SetPaused(bool isPaused)
    {
        // Without a device, the game's frames advance the sounds, and no frames run during a pause.
        if (IsSilent)
            return;

        var currentDevice = device;
        var pauseOrResume = isPaused ? pauseDevice : resumeDevice;
        pauseTask = pauseTask.ContinueWith(_ => pauseOrResume(currentDevice), TaskScheduler.Default);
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

    /// <summary>Creates a voice that plays a buffer. Returns 0 if the device doesn't support more voices.</summary>
    internal static uint CreateVoice(uint buffer)
    {
        uint voice = al.GenSource();
        if (voice == 0)
        {
            Log.Line("The sound device can't play more sounds at the same time.");
            return 0;
        }

        al.SetSourceProperty(voice, SourceInteger.Buffer, (int)buffer);
        al.SetSourceProperty(voice, (SourceInteger)DirectChannels, 1);

        return voice;
    }

    internal static void DeleteVoice(uint voice)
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

    internal static void Seek(uint voice, int sample) =>
        al.SetSourceProperty(voice, SourceInteger.SampleOffset, sample);

    /// <summary>
    /// Returns the playback position that was audible when the current frame was due, in seconds. It is negative until
    /// the beginning of the sound has reached the speakers. Returns null if the device has mixed the sound to its end.
    /// </summary>
    internal static double? GetPosition(uint voice, float pitch)
    {
        double* offsetAndLatency = stackalloc double[2];
        getSourceValues(voice, OffsetAndLatency, offsetAndLatency);
        double offset = offsetAndLatency[0], latency = offsetAndLatency[1];
        double timeSinceFrame = Stopwatch.GetElapsedTime(FrameTime).TotalSeconds;

        al.GetSourceProperty(voice, GetSourceInteger.SourceState, out int state);
        bool isMixedToEnd = state == (int)SourceState.Stopped;
        return isMixedToEnd ? null : offset - ((latency + timeSinceFrame) * pitch);
    }

    /// <summary>Creates a buffer that plays directly from memory. Samples can still be added during playback.</summary>
    internal static uint CreateBuffer(void* memory, int bytes, int rate)
    {
        uint buffer = al.GenBuffer();
        setBufferMemory(buffer, (int)BufferFormat.Stereo16, memory, bytes, rate);
        return buffer;
    }

    /// <param name="deviceGeneration">
    /// The <see cref="DeviceGeneration"/> when the buffer was created. Other devices use the same ids for other buffers.
    /// </param>
    internal static void DeleteBuffer(uint buffer, int deviceGeneration)
    {
        // Finalizers also call this, on their own thread.
        using var scope = DeviceLock.EnterScope();
        if (deviceGeneration == DeviceGeneration)
            al.DeleteBuffer(buffer);
    }

    /// <summary>
    /// Moves sounds to the new device when headphones are plugged in or unplugged. If there is no device, sounds
    /// continue silently until there is one.
    /// </summary>
    static void UpdateDevice()
    {
        if (deviceSearch is { IsCompleted: true })
            FinishSearch(deviceSearch.Result);

        // Don't call the library while it is opening a device, because the call would block.
        if (deviceSearch != null || Sources.Count == 0)
            return;

        bool isLost = !IsSilent && !IsDevicePlaying();
        if (isLost)
            SwitchTo(NoContext);

        // While there is no device, look for one periodically.
        bool isRetryDue = IsSilent && Clock.Frame % FramesBetweenSearches == 0;
        if (Platform.Device.HasWindow && (hasDefaultDeviceChanged || isLost || isRetryDue))
        {
            hasDefaultDeviceChanged = false;
            deviceSearch = Task.Run(OpenContext);
        }
    }

    /// <param name="foundContext">The context of the new device, or <see cref="NoContext"/>.</param>
    static void FinishSearch(nint foundContext)
    {
        deviceSearch = null;
        if (foundContext != NoContext)
            SwitchTo(foundContext);
    }

    static bool IsDevicePlaying()
    {
        long? time = GetPlayedTime(device);
        if (time != lastProgress.Time)
            lastProgress = (time, Clock.Frame);
        return time != null && Clock.Frame - lastProgress.Frame <= MaxStalledFrames;
    }

    /// <summary>Returns how many nanoseconds of sound a device has played, or null if it is disconnected.</summary>
    static long? GetPlayedTime(AlDevice* device)
    {
        int connected;
        alc.GetContextProperty(device, (GetContextInteger)Connected, 1, &connected);
        long time;
        getDeviceValue(device, DeviceClock, 1, &time);
        return connected == 0 ? null : time;
    }

    /// <summary>Moves all playing sounds to another device. They continue at the same position.</summary>
    /// <param name="newContext">Context of the device. With <see cref="NoContext"/>, sounds continue silently.</param>
    internal static void SwitchTo(nint newContext)
    {
        var playing = Sources.FindAll(static source => source.IsPlaying);
        foreach (var source in Sources.ToArray())
            source.Release();

        var previousDevice = device;
        using (DeviceLock.EnterScope())
        {
            alc.MakeContextCurrent((Context*)newContext);
            device = newContext == NoContext ? null : alc.GetContextsDevice((Context*)newContext);
            DeviceGeneration++;
        }

        lastProgress = (Time: 0, Clock.Frame);
        playing.ForEach(static source => source.Resume());

        // Closing a device also destroys its context. Both can take a while, so do this in the background.
        if (previousDevice != null)
            Task.Run(() => alc.CloseDevice(previousDevice));
    }

    /// <summary>
    /// Opens the system's default device and waits until it is playing. Returns its context or <see cref="NoContext"/>.
    /// </summary>
    static nint OpenContext()
    {
        var newDevice = alc.OpenDevice("");
        if (newDevice == null)
            return NoContext;

        // Don't use the device's own sample rate. If it is low, as on some headsets, the library writes beyond its
        // buffers when it resamples looped sounds.
        const int EndOfSettings = 0;
        int[] settings = [Frequency, SampleRate, EndOfSettings];

        Context* newContext;
        fixed (int* firstSetting = settings)
            newContext = alc.CreateContext(newDevice, firstSetting);

        if (newContext != null && WaitUntilPlaying(newDevice))
            return (nint)newContext;
        alc.CloseDevice(newDevice);
        return NoContext;
    }

    /// <summary>Returns false if the device is disconnected, or the system switches to another one.</summary>
    static bool WaitUntilPlaying(AlDevice* device)
    {
        while (!hasDefaultDeviceChanged)
        {
            long? time = GetPlayedTime(device);
            if (time == null)
                return false;
            if (time >= MinPlayedNanoseconds)
                return true;

            Thread.Sleep(10);
        }

        return false;
    }

    /// <summary>
    /// Listens for changes to the default device. Without this, the library would keep using the previous one.
    /// </summary>
    static void ListenForChanges()
    {
        var setListener = (delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<int, int, nint, int, nint, nint, void>, nint, void>)
            alc.GetProcAddress(null, "alcEventCallbackSOFT");
        var listen = (delegate* unmanaged[Cdecl]<int, int*, byte, byte>)alc.GetProcAddress(null, "alcEventControlSOFT");

        const int EventCount = 1;
        const byte Enable = 1;
        int kind = DefaultDeviceChanged;
        setListener(&OnChange, 0);
        _ = listen(EventCount, &kind, Enable);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void OnChange(int kind, int deviceKind, nint device, int length, nint message, nint data)
    {
        if (deviceKind == PlaybackDevice)
            hasDefaultDeviceChanged = true;
    }

    [LibraryImport("libc", EntryPoint = "_exit")]
    private static partial void ExitWithoutCleanup(int code);

    /// <summary>Keeps ALSA from filling the console with error messages if there is no sound card.</summary>
    static void SuppressAlsaErrors()
    {
        if (OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libasound.so.2", out nint alsa)
            && NativeLibrary.TryGetExport(alsa, "snd_lib_error_set_handler", out nint setHandler))
        {
            delegate* unmanaged[Cdecl]<nint, int, nint, int, nint, void> ignore = &IgnoreAlsaError;
            _ = ((delegate* unmanaged[Cdecl]<void*, int>)setHandler)(ignore);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void IgnoreAlsaError(nint file, int line, nint function, int error, nint text)
    {
    }
}

using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Silk.NET.Core.Contexts;
using Silk.NET.OpenAL;
using AlDevice = Silk.NET.OpenAL.Device;

namespace Platform;

/// <summary>
/// The sound output. With a window it is the system's device; without one, or when the machine has none, the sound
/// is mixed by the clock of the frames and thrown away, so positions are the same and nothing waits for hardware.
/// </summary>
static unsafe class AudioDevice
{
    internal const int Rate = 44100;

    const int Channels = 0x1990;
    const int Stereo = 0x1501;
    const int SampleType = 0x1991;
    const int Short = 0x1402;
    const int Frequency = 0x1007;
    const int DirectChannels = 0x1033;
    const int Connected = 0x313;
    const int PlaceAndDelay = 0x1201;
    const int PlaybackDevice = 0x19D4;
    const int DefaultDeviceChanged = 0x19D6;

    static readonly List<AudioSource> Sources = [];
    static readonly short[] Mixed = new short[Rate / 5 * 2];
    static readonly Lock Changing = new();

    static Task<AL>? opening;
    static AL? al;
    static ALContext? context;
    static AlDevice* device;

    /// <summary>
    /// Looks for a device and gives its context, or 0. No frame waits for it: the system's sound server may take its time, or
    /// never answer.
    /// </summary>
    static Task<nint>? search;

    /// <summary>The system plays on another device now. It tells so on a thread of its own.</summary>
    static volatile bool changed;

    static delegate* unmanaged[Cdecl]<byte*, AlDevice*> openSilence;
    static delegate* unmanaged[Cdecl]<AlDevice*, void*, int, void> mix;
    static delegate* unmanaged[Cdecl]<uint, int, void*, int, int, void> setMemory;
    static delegate* unmanaged[Cdecl]<uint, int, double*, void> getPlace;
    static delegate* unmanaged[Cdecl]<AlDevice*, void> hold;
    static delegate* unmanaged[Cdecl]<AlDevice*, void> goOn;

    /// <summary>
    /// Does what <see cref="Hold"/> was last called for. Neither the window nor a frame waits for it: the sound server may take
    /// its time here, too.
    /// </summary>
    static Task holding = Task.CompletedTask;

    static double owed;
    static int mixedLength;
    static long lastDue;

    /// <summary>Lets the tests hear what is mixed without a device.</summary>
    internal static bool Listened { get; set; }

    /// <summary>Told the name of every clip that begins.</summary>
    internal static Action<string>? Started { get; set; }

    /// <summary>Whether anybody hears the sound, so that files have to be decoded at all.</summary>
    internal static bool Audible => Listened || (Library != null && !ByFrames);

    /// <summary>Whether positions follow the frames exactly.</summary>
    internal static bool ByFrames { get; private set; }

    /// <summary>Another one once the sound has moved to a device that knows no buffer of the last.</summary>
    internal static int Number { get; private set; }

    /// <summary>When the present frame was due, in ticks of <see cref="Stopwatch"/>. The window tells it.</summary>
    internal static long Due { get; set; }

    /// <summary>Seconds between the times at which the last frame and this one were due, with those that were left out.</summary>
    internal static double Passed { get; private set; }

    /// <summary>What was mixed for this frame, left and right in turn.</summary>
    internal static ReadOnlySpan<short> Heard => Mixed.AsSpan(0, mixedLength * 2);

    static AL Library => al ??= opening?.GetAwaiter().GetResult() ?? Open();

    /// <summary>Takes no time, unlike the device.</summary>
    /// <exception cref="DllNotFoundException"/>
    internal static nint LoadLibrary() => NativeLibrary.Load("openal", typeof(AudioDevice).Assembly, null);

    /// <summary>Opens the device while the window does other things, so that the first sound does not wait for it.</summary>
    internal static void OpenAhead() => opening ??= Task.Run(Open);

    /// <summary>Mixes what belongs to the frame, then reads every position once.</summary>
    internal static void BeginFrame()
    {
        Passed = Stopwatch.GetElapsedTime(lastDue, Due).TotalSeconds;
        lastDue = Due;
        if (Sources.Count == 0 || !holding.IsCompleted)
            return;
        if (Platform.Device.HasWindow)
            FollowDevice();
        if (ByFrames)
            Mix(Clock.RealDelta);
        for (int i = Sources.Count - 1; i >= 0; i--)
            Sources[i].ReadPosition();
    }

    /// <summary>Holds everything that plays, or lets it go on from there.</summary>
    internal static void Hold(bool held)
    {
        // Without a device the sound is held with the frames, and this call would wait for the one that is looked for.
        if (ByFrames)
            return;
        holding = holding.ContinueWith(
            last =>
            {
                _ = Library;
                (held ? hold : goOn)(device);
            },
            TaskScheduler.Default);
    }

    /// <summary>The device has gone.</summary>
    internal static void GoSilent() => MoveTo(OpenSilence(), byFrames: true);

    internal static void StopAll(AudioClip? clip = null)
    {
        foreach (var source in Sources.ToArray())
        {
            if (clip is null || ReferenceEquals(source.Clip, clip))
                source.Stop();
        }
    }

    /// <summary>A voice that plays the memory of a sound; 0 when the device has no more.</summary>
    internal static uint Begin(AudioSource source, uint buffer)
    {
        uint voice = Library.GenSource();
        if (Library.GetError() != AudioError.NoError)
        {
            Log.Line("More sounds at once than the sound device can play.");
            return 0;
        }
        Library.SetSourceProperty(voice, SourceInteger.Buffer, (int)buffer);
        Library.SetSourceProperty(voice, (SourceInteger)DirectChannels, 1);
        Sources.Add(source);
        return voice;
    }

    internal static void End(AudioSource source, uint voice)
    {
        Library.SourceStop(voice);
        Library.SetSourceProperty(voice, SourceInteger.Buffer, 0);
        Library.DeleteSource(voice);
        Sources.Remove(source);
    }

    internal static void Play(uint voice) => Library.SourcePlay(voice);

    internal static void Pause(uint voice) => Library.SourcePause(voice);

    internal static void SetVolume(uint voice, float volume) =>
        Library.SetSourceProperty(voice, SourceFloat.Gain, volume);

    internal static void SetPitch(uint voice, float pitch) =>
        Library.SetSourceProperty(voice, SourceFloat.Pitch, Math.Max(pitch, 0.01f));

    internal static void SetLoop(uint voice, bool loop) =>
        Library.SetSourceProperty(voice, SourceBoolean.Looping, loop);

    internal static void SetPosition(uint voice, int sample) =>
        Library.SetSourceProperty(voice, SourceInteger.SampleOffset, sample);

    /// <summary>
    /// The second of the sound that is heard when the frame is due: below 0 while its beginning is still on the way to
    /// the ear, and null when all of it has been mixed.
    /// </summary>
    internal static double? Position(uint voice, float pitch)
    {
        double* place = stackalloc double[2];
        getPlace(voice, PlaceAndDelay, place);
        double early = ByFrames ? 0 : place[1] + Stopwatch.GetElapsedTime(Due).TotalSeconds;
        Library.GetSourceProperty(voice, GetSourceInteger.SourceState, out int state);
        return state == (int)SourceState.Stopped ? null : place[0] - (early * pitch);
    }

    /// <summary>A buffer that plays the given memory itself, which may still be filled meanwhile.</summary>
    internal static uint CreateBuffer(void* memory, int bytes, int rate)
    {
        uint buffer = Library.GenBuffer();
        setMemory(buffer, (int)BufferFormat.Stereo16, memory, bytes, rate);
        return buffer;
    }

    /// <param name="number">That of the device for which it was made: others give the same names to buffers of their own.</param>
    internal static void DeleteBuffer(uint buffer, int number)
    {
        // Also called by the collector, on its own thread.
        using var turn = Changing.EnterScope();
        if (number == Number)
            Library.DeleteBuffer(buffer);
    }

    /// <summary>
    /// When headphones are put on or pulled out, the sound goes on where the system plays it now. While there is no device at
    /// all, songs and games go on in silence, until somebody can hear them.
    /// </summary>
    static void FollowDevice()
    {
        int connected = 1;
        // While a device is looked for, the library would not answer.
        if (!ByFrames && search == null)
            context!.GetContextProperty(device, (GetContextInteger)Connected, 1, &connected);
        if (connected == 0)
            GoSilent();
        if (search == null && (changed || connected == 0 || (ByFrames && Clock.Frame % 60 == 0)))
        {
            changed = false;
            search = Task.Run(static () => (nint)OpenDevice());
        }
        if (search is { IsCompleted: true })
        {
            var found = (Context*)search.Result;
            search = null;
            if (found != null)
                MoveTo(found, byFrames: false);
        }
    }

    /// <summary>What plays goes on there, from the same place.</summary>
    static void MoveTo(Context* next, bool byFrames)
    {
        var playing = Sources.FindAll(static source => source.IsPlaying);
        foreach (var source in Sources.ToArray())
            source.Release();
        var last = device;
        using (Changing.EnterScope())
        {
            Enter(next, byFrames);
            Number++;
        }
        playing.ForEach(static source => source.Resume());
        // Some devices take their time for it. Their context goes with them: destroyed by itself, it would hold up the next frame.
        Task.Run(() => context!.CloseDevice(last));
    }

    static void Enter(Context* next, bool byFrames)
    {
        context!.MakeContextCurrent(next);
        device = context.GetContextsDevice(next);
        ByFrames = byFrames;
    }

    /// <summary>The device on which the system plays; null when there is none.</summary>
    static Context* OpenDevice()
    {
        var found = context!.OpenDevice("");
        if (found == null)
            return null;
        // Not the rate of a headset for calls: sped up that far, looped sound makes the library write beyond its own memory.
        int[] settings = [Frequency, Rate, 0];
        fixed (int* list = settings)
        {
            var made = context.CreateContext(found, list);
            if (made == null)
                context.CloseDevice(found);
            return made;
        }
    }

    static Context* OpenSilence()
    {
        int[] settings = [Channels, Stereo, SampleType, Short, Frequency, Rate, 0];
        fixed (int* list = settings)
            return context!.CreateContext(openSilence(null), list);
    }

    static void Mix(double seconds)
    {
        owed += seconds * Rate;
        fixed (short* samples = Mixed)
        {
            for (int length; (length = Math.Min((int)Math.Round(owed), Mixed.Length / 2)) > 0; owed -= length)
            {
                mix(device, samples, length);
                mixedLength = length;
            }
        }
    }

    static AL Open()
    {
        SilenceAlsa();
        nint library = LoadLibrary();
        var names = new LamdaNativeContext(name => NativeLibrary.TryGetExport(library, name, out nint at) ? at : 0);
        context = new ALContext(names);
        openSilence = (delegate* unmanaged[Cdecl]<byte*, AlDevice*>)names.GetProcAddress("alcLoopbackOpenDeviceSOFT");
        mix = (delegate* unmanaged[Cdecl]<AlDevice*, void*, int, void>)names.GetProcAddress("alcRenderSamplesSOFT");
        var found = Platform.Device.HasWindow ? OpenDevice() : null;
        Enter(found != null ? found : OpenSilence(), byFrames: found == null);
        var functions = new AL(names);
        setMemory = (delegate* unmanaged[Cdecl]<uint, int, void*, int, int, void>)functions
            .GetProcAddress("alBufferDataStatic");
        getPlace = (delegate* unmanaged[Cdecl]<uint, int, double*, void>)functions.GetProcAddress("alGetSourcedvSOFT");
        hold = (delegate* unmanaged[Cdecl]<AlDevice*, void>)context.GetProcAddress(device, "alcDevicePauseSOFT");
        goOn = (delegate* unmanaged[Cdecl]<AlDevice*, void>)context.GetProcAddress(device, "alcDeviceResumeSOFT");
        if (!OperatingSystem.IsLinux())
            ListenForChanges();
        return functions;
    }

    /// <summary>The library stays with the device that it opened. Only on Linux the sound server moves what plays by itself, without a gap.</summary>
    static void ListenForChanges()
    {
        var setListener = (delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<int, int, nint, int, nint, nint, void>, nint, void>)
            context!.GetProcAddress(device, "alcEventCallbackSOFT");
        var listen = (delegate* unmanaged[Cdecl]<int, int*, byte, byte>)context.GetProcAddress(device, "alcEventControlSOFT");
        int kind = DefaultDeviceChanged;
        setListener(&OnChange, 0);
        _ = listen(1, &kind, 1);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void OnChange(int kind, int deviceKind, nint device, int length, nint message, nint data)
    {
        if (deviceKind == PlaybackDevice)
            changed = true;
    }

    /// <summary>On a Linux machine without a sound card its sound library would fill the console with complaints.</summary>
    static void SilenceAlsa()
    {
        if (OperatingSystem.IsLinux() && NativeLibrary.TryLoad("libasound.so.2", out nint alsa)
            && NativeLibrary.TryGetExport(alsa, "snd_lib_error_set_handler", out nint setHandler))
        {
            delegate* unmanaged[Cdecl]<nint, int, nint, int, nint, void> nothing = &Ignore;
            _ = ((delegate* unmanaged[Cdecl]<void*, int>)setHandler)(nothing);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Ignore(nint file, int line, nint function, int error, nint text)
    {
    }
}

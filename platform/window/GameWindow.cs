using System.Diagnostics;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>Runs the frames of the game when they are due, and draws them into a window of any size.</summary>
sealed class GameWindow : Game
{
    /// <summary>More frames than this are not made up for: a slow load swallows no fade.</summary>
    const int MaxFramesPerUpdate = 4;

    /// <summary>How often a second a minimised window is asked whether it is back.</summary>
    const int ChecksPerSecondWhilePaused = 20;

    static readonly long FrameTicks = Stopwatch.Frequency / 60;

    /// <summary>The part of the room on the display that the picture takes at most when the window opens.</summary>
    const float MaxDisplayShare = 0.92f;

    const int TitleBarHeight = 32;

    /// <summary>Seconds without a picture after which the machine has probably slept.</summary>
    const int MinSleepSeconds = 2;

    readonly GraphicsDeviceManager graphics;
    readonly string firstScene;
    readonly Walk? walk;
    readonly FlashMeter? flashMeter = WindowHost.IsFlashMeterEnabled ? new FlashMeter() : null;
    Painter painter;

    /// <summary>The window library begins with a display that does not sleep.</summary>
    bool isKeepingAwake = true;

    bool hasNewImage;

    /// <summary>The game stands still.</summary>
    bool isPaused;

    /// <summary>By the calendar: on some systems all other clocks sleep with the machine.</summary>
    DateTime lastDrawTime = DateTime.UtcNow;

    /// <summary>When the next frame is due.</summary>
    long nextFrameTime = Stopwatch.GetTimestamp();

    internal GameWindow(string firstScene, Walk? walk)
    {
        (this.firstScene, this.walk) = (firstScene, walk);
        graphics = new GraphicsDeviceManager(this)
        {
            GraphicsProfile = GraphicsProfile.HiDef,
            PreferredDepthStencilFormat = DepthFormat.None,
            SynchronizeWithVerticalRetrace = true,
        };
        IsMouseVisible = true;
        IsFixedTimeStep = false;
        InactiveSleepTime = TimeSpan.Zero;
        Window.AllowUserResizing = true;
    }

    /// <summary>The picture as it is now, as a JPEG or PNG file.</summary>
    internal byte[] Capture(bool png) => painter.Capture(png);

    protected override void Initialize()
    {
        Window.Title = WindowHost.Title;
        var display = GraphicsAdapter.DefaultAdapter.CurrentDisplayMode;
        var usableArea = Sdl.GetUsableArea(Window.Handle) ?? new Sdl.Area(0, 0, display.Width, display.Height);
        float scale = MaxDisplayShare * Math.Min((float)usableArea.Height / Screen.Height, (float)usableArea.Width / Screen.Width);
        // One unit to a pixel is the sharpest of all sizes, so a little more room is not used.
        scale = scale is > 1 and < 1.25f ? 1 : scale;
        var (_, _, width, height) = FitInto((int)(Screen.Width * scale), (int)(Screen.Height * scale));
        (graphics.PreferredBackBufferWidth, graphics.PreferredBackBufferHeight) = (width, height);
        // A little lower than the middle, for the title bar lies above the picture. On Linux the place is that of the bar.
        int above = Math.Max(0, (usableArea.Height - height) * 2 / 3 - (OperatingSystem.IsLinux() ? TitleBarHeight : 0));
        Window.Position = new Point(usableArea.X + (usableArea.Width - width) / 2, usableArea.Y + above);
        graphics.ApplyChanges();
        painter = new Painter(GraphicsDevice);
        Device.HasWindow = true;
        AudioDevice.BeginSearch();
        WindowInput.Begin();
        Scenes.Load(firstScene);
        base.Initialize();
    }

    protected override void Update(GameTime gameTime)
    {
        Sdl.GetWindowSize(Window.Handle, out int width, out int height);
        WindowInput.GameArea = FitInto(width, height);
        long now = Stopwatch.GetTimestamp();
        if (UpdatePaused())
        {
            nextFrameTime = now + Stopwatch.Frequency / ChecksPerSecondWhilePaused;
            return;
        }
        nextFrameTime = Math.Max(nextFrameTime, now - (MaxFramesPerUpdate - 1) * FrameTicks);
        for (; nextFrameTime <= now; nextFrameTime += FrameTicks / (walk?.Pace ?? 1))
            RunFrame();
    }

    protected override void Draw(GameTime gameTime)
    {
        // The last picture, for the meter leaves a black window behind.
        if (hasNewImage)
            flashMeter?.Update(painter.LastFrame, Clock.Real);
        // MonoGame takes the size of the window for that of its picture.
        Sdl.GetWindowPixels(Window.Handle, out int width, out int height);
        var target = GraphicsDevice.PresentationParameters;
        (target.BackBufferWidth, target.BackBufferHeight) = (width, height);
        GraphicsDevice.Viewport = new(0, 0, width, height);
        // Without a graphics card the window takes its size only with the first picture, and shows but a part of that one.
        hasNewImage = painter.Show(FitInto(width, height), WindowInput.ConsumeExposed() || Screen.Drawn == 1, HasSlept());
        Screen.Drawn++;
    }

    /// <summary>Hands the picture to the window, when there is a new one, and sleeps until the next frame.</summary>
    protected override void EndDraw()
    {
        if (hasNewImage)
            base.EndDraw();
        // Here, so that the next frame gets all input up to its time.
        double remaining = Stopwatch.GetElapsedTime(Stopwatch.GetTimestamp(), nextFrameTime).TotalMilliseconds;
        if (remaining > 0)
            Thread.Sleep((int)Math.Ceiling(remaining));
    }

    protected override void OnExiting(object sender, ExitingEventArgs args)
    {
        Scenes.EndAll(includePersistent: true);
        WindowInput.End();
        base.OnExiting(sender, args);
    }

    void RunFrame()
    {
        World.FinishFrame();
        AudioDevice.FrameTime = nextFrameTime;
        World.RunFrame();
        WindowInput.UpdateTextInput();
        UpdateKeepAwake();
        if (walk != null && !walk.Step())
            Exit();
    }

    /// <summary>
    /// Nobody can play in a minimised window, so the game and its sound wait there, as on a phone. What keeps the display
    /// awake needs no player: a song to listen to, a download. That goes on, and so does a room with others in it.
    /// </summary>
    bool UpdatePaused()
    {
        bool shouldPause = Sdl.IsMinimized(Window.Handle) && !Device.KeepAwake && !Device.HasRemotePlayers;
        if (shouldPause != isPaused)
        {
            isPaused = shouldPause;
            AudioDevice.SetPaused(shouldPause);
        }
        return shouldPause;
    }

    bool HasSlept()
    {
        var before = lastDrawTime;
        lastDrawTime = DateTime.UtcNow;
        return (lastDrawTime - before).TotalSeconds > MinSleepSeconds;
    }

    void UpdateKeepAwake()
    {
        if (isKeepingAwake == Device.KeepAwake)
            return;
        isKeepingAwake = Device.KeepAwake;
        if (isKeepingAwake)
            Sdl.KeepAwake();
        else
            Sdl.AllowSleep();
    }

    /// <summary>
    /// The largest rectangle of the screen's proportions, in the middle. Rather too wide by a part of a pixel than too high:
    /// nothing would be drawn on its uppermost row.
    /// </summary>
    internal static Rectangle FitInto(int width, int height)
    {
        int fitWidth = Math.Min(width, (height * Screen.Width + Screen.Height - 1) / Screen.Height);
        int fitHeight = Math.Min(height, fitWidth * Screen.Height / Screen.Width);
        return new Rectangle((width - fitWidth) / 2, (height - fitHeight) / 2, Math.Max(fitWidth, 1), Math.Max(fitHeight, 1));
    }
}

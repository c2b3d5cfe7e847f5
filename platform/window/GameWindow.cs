using System.Diagnostics;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>The game's window. Runs each frame when it is due and scales the image to the window.</summary>
sealed class GameWindow : Game
{
    /// <summary>
    /// Maximum number of frames to catch up at once after a delay. If it were higher, a slow load would skip the next
    /// fade-in.
    /// </summary>
    const int MaxFramesPerUpdate = 4;

    /// <summary>How many times per second a minimized window checks whether it has been restored.</summary>
    const int ChecksPerSecondWhilePaused = 20;

    static readonly long FrameTicks = Stopwatch.Frequency / 60;

    /// <summary>Maximum initial size of the window, as a fraction of the usable area of the display.</summary>
    const float MaxDisplayFraction = 0.92f;

    /// <summary>An initial window scale between 1 and this value is reduced to 1.</summary>
    const float MinUpscale = 1.25f;

    const int TitleBarHeight = 32;

    /// <summary>If there was no frame for this many seconds, the machine has probably been asleep.</summary>
    const int MinSleepSeconds = 2;

    readonly GraphicsDeviceManager graphics;
    readonly string firstScene;
    readonly Walkthrough? walkthrough;
    readonly FlashMeter? flashMeter = WindowHost.IsFlashMeterEnabled ? new FlashMeter() : null;
    Painter painter;

    /// <summary>Whether the display is kept awake, which SDL does by default.</summary>
    bool isKeepingAwake = true;

    bool hasNewImage;

    bool isPaused;

    /// <summary>Wall-clock time, because on some systems other clocks stop while the machine is asleep.</summary>
    DateTime lastDrawTime = DateTime.UtcNow;

    /// <summary>The time when the next frame is due, in ticks of <see cref="Stopwatch"/>.</summary>
    long nextFrameTime = Stopwatch.GetTimestamp();

    internal GameWindow(string firstScene, Walkthrough? walkthrough)
    {
        this.firstScene = firstScene;
        this.walkthrough = walkthrough;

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

    /// <summary>Returns the current frame as a JPEG or PNG file.</summary>
    internal byte[] Capture(bool png, int width) => painter.Capture(png, width);

    protected override void Initialize()
    {
        Window.Title = WindowHost.Title;
        PlaceWindow();
        painter = new Painter(GraphicsDevice);
        Device.HasWindow = true;
        AudioDevice.BeginSearch();
        WindowInput.Begin();
        Scenes.Load(firstScene);
        base.Initialize();
    }

    void PlaceWindow()
    {
        var display = GraphicsAdapter.DefaultAdapter.CurrentDisplayMode;
        var usableArea = Sdl.GetUsableArea(Window.Handle) ?? new Sdl.Area(0, 0, display.Width, display.Height);

        float fittingScale = Math.Min((float)usableArea.Height / Screen.Height, (float)usableArea.Width / Screen.Width);
        float scale = MaxDisplayFraction * fittingScale;

        // The image is sharpest at its original size, so don't enlarge it by just a few percent.
        bool isSlightlyEnlarged = scale is > 1 and < MinUpscale;
        if (isSlightlyEnlarged)
            scale = 1;

        var (_, _, width, height) = FitInto((int)(Screen.Width * scale), (int)(Screen.Height * scale));
        graphics.PreferredBackBufferWidth = width;
        graphics.PreferredBackBufferHeight = height;

        // Place the image slightly below the center to leave room for the title bar. On Linux, the position includes
        // the title bar.
        int titleBar = OperatingSystem.IsLinux() ? TitleBarHeight : 0;
        int freeWidth = usableArea.Width - width;
        int freeHeight = usableArea.Height - height;

        int spaceAbove = Math.Max(0, freeHeight * 2 / 3 - titleBar);
        Window.Position = new Point(usableArea.X + freeWidth / 2, usableArea.Y + spaceAbove);

        graphics.ApplyChanges();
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

        // After a long delay, skip all but the most recent frames.
        nextFrameTime = Math.Max(nextFrameTime, now - (MaxFramesPerUpdate - 1) * FrameTicks);
        for (; nextFrameTime <= now; nextFrameTime += FrameTicks / WindowHost.GameSpeed)
            RunFrame();
    }

    protected override void Draw(GameTime gameTime)
    {
        // Measure the previous frame before drawing the next one, because measuring leaves the window black.
        if (hasNewImage)
            flashMeter?.WarnAboutFlashes(painter.LastFrame, Clock.Real);

        var (width, height) = ResizeBackBuffer();

        // Without a graphics card, the window gets its final size only after the first image and shows just a part of
        // that image. So the second image must be drawn completely.
        bool isSecondImage = Screen.Drawn == 1;
        bool isWindowContentLost = WindowInput.ConsumeExposedEvent() || isSecondImage;

        // Some drivers lose render targets while the machine is asleep, but keep other textures.
        bool isTargetLost = DetectSleep();

        hasNewImage = painter.ShowIfChanged(FitInto(width, height), isWindowContentLost, isTargetLost);
        Screen.Drawn++;
    }

    /// <summary>
    /// Sets the size of the image to the window's size in pixels and returns it. MonoGame uses the size in units, which
    /// is too small on high-DPI displays.
    /// </summary>
    (int Width, int Height) ResizeBackBuffer()
    {
        Sdl.GetWindowSizeInPixels(Window.Handle, out int width, out int height);
        var target = GraphicsDevice.PresentationParameters;
        target.BackBufferWidth = width;
        target.BackBufferHeight = height;
        GraphicsDevice.Viewport = new(0, 0, width, height);
        return (width, height);
    }

    /// <summary>Shows the image if it is new, and sleeps until the next frame is due.</summary>
    protected override void EndDraw()
    {
        if (hasNewImage)
            base.EndDraw();

        // Even if the game runs faster than in real time, draw only 60 images a second.
        long nextDrawTime = nextFrameTime + FrameTicks - FrameTicks / WindowHost.GameSpeed;

        // Sleep after drawing, so that the next frame gets all input up to its start.
        double remaining = Stopwatch.GetElapsedTime(Stopwatch.GetTimestamp(), nextDrawTime).TotalMilliseconds;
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
        // MonoGame draws after Update, so the previous frame is only complete now.
        World.RunStepsAfterDrawing();
        AudioDevice.FrameTime = nextFrameTime;
        World.RunStepsBeforeDrawing();
        WindowInput.UpdateTextInput();
        UpdateKeepAwake();

        bool isWalkthroughOver = walkthrough != null && !walkthrough.RunFrame();
        if (isWalkthroughOver)
            Exit();
    }

    /// <summary>
    /// Pauses the game and its sound while the window is minimized, as on a phone. Doesn't pause if other players are
    /// connected, or if the game keeps the display awake, for example during a download or a song. Returns whether the
    /// game is paused.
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

    /// <summary>Returns whether the machine has been asleep since the last call.</summary>
    bool DetectSleep()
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
    /// Returns the largest centered rectangle with the aspect ratio of the screen. The height is calculated from the
    /// width, so the width is rounded up. Otherwise, a row of pixels could stay empty.
    /// </summary>
    internal static Rectangle FitInto(int width, int height)
    {
        int widthForHeight = DivideRoundingUp(height * Screen.Width, Screen.Height);
        int fitWidth = Math.Min(width, widthForHeight);
        int heightForWidth = fitWidth * Screen.Height / Screen.Width;
        int fitHeight = Math.Min(height, heightForWidth);
        return new Rectangle((width - fitWidth) / 2, (height - fitHeight) / 2, Math.Max(fitWidth, 1), Math.Max(fitHeight, 1));

        static int DivideRoundingUp(int dividend, int divisor) => (dividend + divisor - 1) / divisor;
    }
}

using System.Diagnostics;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>Runs the frames of the game when they are due, and draws them into a window of any size.</summary>
sealed class GameWindow : Game
{
    /// <summary>More frames than this are not made up for: a slow load swallows no fade.</summary>
    const int MostLateFrames = 4;

    /// <summary>How often a second a minimised window is asked whether it is back.</summary>
    const int LooksWhileHeld = 20;

    static readonly long FrameTicks = Stopwatch.Frequency / 60;

    /// <summary>The part of the room on the display that the picture takes at most when the window opens.</summary>
    const float MostRoom = 0.92f;

    const int TitleBar = 32;

    /// <summary>Seconds without a picture after which the machine has probably slept.</summary>
    const int LeastSleep = 2;

    readonly GraphicsDeviceManager graphics;
    readonly string firstScene;
    readonly Walk? walk;
    readonly FlashMeter? flashes = WindowHost.WatchesFlashes ? new FlashMeter() : null;
    Painter painter;

    /// <summary>The window library begins with a display that does not sleep.</summary>
    bool awake = true;

    bool isNewPicture;

    /// <summary>The game stands still.</summary>
    bool held;

    /// <summary>By the calendar: on some systems all other clocks sleep with the machine.</summary>
    DateTime drawnAt = DateTime.UtcNow;

    /// <summary>When the next frame is due.</summary>
    long due = Stopwatch.GetTimestamp();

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
        var room = Sdl.RoomFor(Window.Handle) ?? new Sdl.Area(0, 0, display.Width, display.Height);
        float scale = MostRoom * Math.Min((float)room.Height / Screen.Height, (float)room.Width / Screen.Width);
        // One unit to a pixel is the sharpest of all sizes, so a little more room is not used.
        scale = scale is > 1 and < 1.25f ? 1 : scale;
        var (_, _, width, height) = FitInto((int)(Screen.Width * scale), (int)(Screen.Height * scale));
        (graphics.PreferredBackBufferWidth, graphics.PreferredBackBufferHeight) = (width, height);
        // A little lower than the middle, for the title bar lies above the picture. On Linux the place is that of the bar.
        int above = Math.Max(0, (room.Height - height) * 2 / 3 - (OperatingSystem.IsLinux() ? TitleBar : 0));
        Window.Position = new Point(room.X + (room.Width - width) / 2, room.Y + above);
        graphics.ApplyChanges();
        painter = new Painter(GraphicsDevice);
        Device.HasWindow = true;
        AudioDevice.OpenAhead();
        WindowInput.Begin();
        Scenes.Load(firstScene);
        base.Initialize();
    }

    protected override void Update(GameTime gameTime)
    {
        Sdl.GetWindowSize(Window.Handle, out int width, out int height);
        WindowInput.Picture = FitInto(width, height);
        long now = Stopwatch.GetTimestamp();
        if (FollowMinimizing())
        {
            due = now + Stopwatch.Frequency / LooksWhileHeld;
            return;
        }
        due = Math.Max(due, now - (MostLateFrames - 1) * FrameTicks);
        for (; due <= now; due += FrameTicks / (walk?.Pace ?? 1))
            RunFrame();
    }

    protected override void Draw(GameTime gameTime)
    {
        // The last picture, for the meter leaves a black window behind.
        if (isNewPicture)
            flashes?.Watch(painter.LastFrame, Clock.Real);
        // MonoGame takes the size of the window for that of its picture.
        Sdl.GetWindowPixels(Window.Handle, out int width, out int height);
        var target = GraphicsDevice.PresentationParameters;
        (target.BackBufferWidth, target.BackBufferHeight) = (width, height);
        GraphicsDevice.Viewport = new(0, 0, width, height);
        // Without a graphics card the window takes its size only with the first picture, and shows but a part of that one.
        isNewPicture = painter.Show(FitInto(width, height), WindowInput.TakeExposed() || Screen.Drawn == 1, HasSlept());
        Screen.Drawn++;
    }

    /// <summary>Hands the picture to the window, when there is a new one, and sleeps until the next frame.</summary>
    protected override void EndDraw()
    {
        if (isNewPicture)
            base.EndDraw();
        // Here, so that the next frame gets all input up to its time.
        double early = Stopwatch.GetElapsedTime(Stopwatch.GetTimestamp(), due).TotalMilliseconds;
        if (early > 0)
            Thread.Sleep((int)Math.Ceiling(early));
    }

    protected override void OnExiting(object sender, ExitingEventArgs args)
    {
        Scenes.EndAll(keptToo: true);
        WindowInput.End();
        base.OnExiting(sender, args);
    }

    void RunFrame()
    {
        World.FinishFrame();
        AudioDevice.Due = due;
        World.RunFrame();
        WindowInput.FollowField();
        FollowKeepAwake();
        if (walk != null && !walk.Step())
            Exit();
    }

    /// <summary>
    /// Nobody can play in a minimised window, so the game and its sound wait there, as on a phone. What keeps the display
    /// awake needs no player: a song to listen to, a download. That goes on, and so does a room with others in it.
    /// </summary>
    bool FollowMinimizing()
    {
        bool hold = Sdl.IsMinimized(Window.Handle) && !Device.KeepAwake && !Device.OthersWait;
        if (hold != held)
        {
            held = hold;
            AudioDevice.Hold(hold);
        }
        return hold;
    }

    bool HasSlept()
    {
        var before = drawnAt;
        drawnAt = DateTime.UtcNow;
        return (drawnAt - before).TotalSeconds > LeastSleep;
    }

    void FollowKeepAwake()
    {
        if (awake == Device.KeepAwake)
            return;
        awake = Device.KeepAwake;
        if (awake)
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
        int wide = Math.Min(width, (height * Screen.Width + Screen.Height - 1) / Screen.Height);
        int high = Math.Min(height, wide * Screen.Height / Screen.Width);
        return new Rectangle((width - wide) / 2, (height - high) / 2, Math.Max(wide, 1), Math.Max(high, 1));
    }
}

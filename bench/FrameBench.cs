/*
 * Compares the engine's frame time with that of a bare sprite batch and prints the medians, their
 * ratio and the memory allocated per engine frame. Measure runs a single game frame: LoadContent
 * builds the scene and draws it once, then one call of Update does the warm-up and all measured
 * frames in its own loops. DrawEngineFrame and DrawBareFrame take their positions from the same
 * functions and both end by waiting for the GPU, which keeps their times comparable. A change to
 * the scene has to be made in both.
 */
using System.Diagnostics;
using FontStashSharp;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;
using Color = Microsoft.Xna.Framework.Color;
using Vector2 = System.Numerics.Vector2;
using Vector3 = System.Numerics.Vector3;

namespace Velmira.Bench;

/// <summary>
/// Measures how much longer a complete engine frame takes than a plain sprite batch that draws the same images and
/// text at the same positions.
/// </summary>
sealed class FrameBench : Game
{
    const int SpriteCount = 600;
    const int LabelCount = 60;
    const int TweenCount = 20;
    const int FontSize = 26;
    const int Outline = 3;
    const int WarmUpFrames = 120;
    const int MeasuredFrames = 600;
    const string Text = "なかよし三人組";

    static readonly string[] SpriteNames = ["ico_star", "ico_like", "charm_pop", "charm_cool", "badge_new"];

    readonly FontSystem fonts = new();
    readonly Atlas atlas;
    readonly SceneObject[] sprites = new SceneObject[SpriteCount];
    readonly SceneObject[] labels = new SceneObject[LabelCount];
    /// <summary>
    /// Receives the one pixel that WaitForGpu reads back. Reusing it keeps the wait from allocating
    /// an array in each frame.
    /// </summary>
    readonly int[] pixel = new int[1];
    Painter painter;
    SpriteBatch batch;
    SpriteFontBase font;
    long allocatedBytes;

    FrameBench()
    {
        _ = new GraphicsDeviceManager(this)
        {
            GraphicsProfile = GraphicsProfile.HiDef,
            PreferredBackBufferWidth = Screen.Width,
            PreferredBackBufferHeight = Screen.Height,
        };

        atlas = Resources.Load<Atlas>("Atlas/Common");
    }

    internal static void Measure()
    {
        using var bench = new FrameBench();
        bench.RunOneFrame();
    }

    protected override void LoadContent()
    {
        painter = new Painter(GraphicsDevice);
        batch = new SpriteBatch(GraphicsDevice);

        // Sorting by key makes the choice of font independent of the order in which the files are
        // listed. Without a font file, First throws.
        string fontFile = ContentFolder.GetFiles("Fonts").OrderBy(static file => file.Key).First().Value;
        fonts.AddFont(ContentFolder.Read(fontFile));
        // FontStashSharp's font size is the distance from the descender to the ascender, not the size of an em.
        const float HeightOfEm = 1.395f;
        font = fonts.GetFont(FontSize * HeightOfEm);

        CreateScene();
        // Needs the painter and the scene from above. It comes before the two prints so that they
        // include the first complete frame, GPU work too.
        DrawEngineFrame();

        using var process = Process.GetCurrentProcess();
        Program.Print("time_to_first_frame", (DateTime.Now - process.StartTime).TotalMilliseconds, "ms");
        Program.Print("memory_at_first_frame", process.WorkingSet64 / 1048576.0, "MB");
    }

    protected override void Update(GameTime gameTime)
    {
        var engineTimes = new double[MeasuredFrames];
        var bareTimes = new double[MeasuredFrames];

        // Gets one-time work such as compiling methods and filling caches out of the way before
        // anything is timed.
        for (int i = 0; i < WarmUpFrames; i++)
        {
            DrawEngineFrame();
            DrawBareFrame();
        }

        // Create the delegates only once, so that the loop doesn't allocate memory.
        Action engineFrame = DrawEngineFrame, bareFrame = DrawBareFrame;
        // Discards what the first frame and the warm-up have added. From here on only engine
        // frames add to it, so dividing by MeasuredFrames gives the average of one engine frame.
        allocatedBytes = 0;

        for (int i = 0; i < MeasuredFrames; i++)
        {
            // Alternate between the two, so that any other load on the machine affects both equally.
            engineTimes[i] = MeasureTime(engineFrame);
            bareTimes[i] = MeasureTime(bareFrame);
        }

        // Sorted only to find the median, here the value at index 300 of 600. A few slow frames
        // hardly move it, while they would raise an average.
        Array.Sort(engineTimes);
        Array.Sort(bareTimes);
        double engineMedian = engineTimes[MeasuredFrames / 2], bareMedian = bareTimes[MeasuredFrames / 2];

        Program.Print("frame", engineMedian, "ms");
        Program.Print("sprite_batch", bareMedian, "ms");
        Program.Print("frame_per_sprite_batch", engineMedian / bareMedian, "times");
        Program.Print("allocated", (double)allocatedBytes / MeasuredFrames, "bytes/frame");
        Exit();
    }

    static double MeasureTime(Action frame)
    {
        long start = Stopwatch.GetTimestamp();
        frame();
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    void CreateScene()
    {
        var ui = new SceneObject("Ui");
        ui.Add<UiCamera>();
        // Bench has to be set before the first frame step, because OnFrame uses it without a
        // check.
        ui.Add<Mover>().Bench = this;

        for (int i = 0; i < SpriteCount; i++)
        {
            sprites[i] = new SceneObject("sprite");
            sprites[i].SetParent(ui);

            var sprite = sprites[i].Add<Sprite>();
            sprite.Atlas = atlas;
            // DrawBareFrame picks the image with the same remainder, so sprite 7 shows charm_pop
            // in both.
            sprite.SpriteName = SpriteNames[i % SpriteNames.Length];

            if (i < TweenCount)
            {
                var tween = sprites[i].Add<TweenScale>();
                tween.From = Vector3.One;
                tween.To = new Vector3(1.2f);
                tween.Duration = 1;
                tween.Style = Style.PingPong;
            }
        }

        for (int i = 0; i < LabelCount; i++)
        {
            // Label 4 is at (0, -425): column 1 gives 200 - 200, row 1 gives 50 - 475.
            labels[i] = new SceneObject("label") { Position = new Vector3(GetTextPosition(i), 0) };
            labels[i].SetParent(ui);

            var label = labels[i].Add<Label>();
            label.Text = Text;
            label.FontSize = FontSize;
            label.Color = new Platform.Color(0.4f, 0, 0.57f);
            label.Outline = new Platform.Color(1, 1, 1);
        }
    }

    void DrawEngineFrame()
    {
        // Counts only this thread's allocations. The second reading comes before WaitForGpu, which
        // leaves the readback out of the count.
        long before = GC.GetAllocatedBytesForCurrentThread();
        // Finish the previous frame before starting the next one.
        World.RunStepsAfterDrawing();
        World.RunStepsBeforeDrawing();
        painter.Draw(Screen.Width, Screen.Height);
        allocatedBytes += GC.GetAllocatedBytesForCurrentThread() - before;
        WaitForGpu();
    }

    /// <summary>
    /// Draws what <see cref="DrawEngineFrame"/> draws, but with a plain sprite batch. This is the baseline of the
    /// benchmark.
    /// </summary>
    void DrawBareFrame()
    {
        GraphicsDevice.Clear(Color.Black);
        batch.Begin(blendState: BlendState.AlphaBlend, samplerState: SamplerState.LinearClamp);

        var texture = TextureUploader.GetOrUpload(atlas.Texture, GraphicsDevice);
        for (int i = 0; i < SpriteCount; i++)
        {
            var (x, y, width, height) = atlas.Find(SpriteNames[i % SpriteNames.Length])!.PixelRect;
            var position = ToScreen(GetSpritePosition(i, Clock.Frame));
            // The origin is the middle of the image in source pixels, and the scale halves it: an
            // 80 x 60 image covers 40 x 30 around its position.
            batch.Draw(texture, position, new Rectangle(x, y, width, height), Color.White, 0,
                new Microsoft.Xna.Framework.Vector2(width / 2f, height / 2f), 0.5f, SpriteEffects.None, 0);
        }

        for (int i = 0; i < LabelCount; i++)
        {
            // DrawText starts at the top left, so half the text's size is subtracted. Each
            // character counts as one em wide: 7 characters at 26 give 182 x 26, a shift of (91,
            // 13).
            var position = ToScreen(GetTextPosition(i)) - new Microsoft.Xna.Framework.Vector2(FontSize * Text.Length, FontSize) / 2;
            // The outline goes first, since the fill has to cover its inner part.
            font.DrawText(batch, Text, position, Color.White, effect: FontSystemEffect.Stroked, effectAmount: Outline);
            font.DrawText(batch, Text, position, Color.Indigo);
        }

        // Sends the collected sprites to the GPU, so it has to come before the wait.
        batch.End();
        WaitForGpu();
    }

    /// <summary>
    /// Waits until the GPU has drawn the frame. Without this, the benchmark would only measure how long it takes to
    /// submit the frame.
    /// </summary>
    void WaitForGpu() => GraphicsDevice.GetBackBufferData(new Rectangle(0, 0, 1, 1), pixel, 0, 1);

    /// <summary>
    /// Scene positions have their origin in the middle of the screen and y pointing up, while the
    /// sprite batch starts at the top left with y pointing down.
    /// </summary>
    static Microsoft.Xna.Framework.Vector2 ToScreen(Vector2 position) =>
        new(position.X + Screen.Width / 2f, Screen.Height / 2f - position.Y);

    /// <summary>Spreads the sprites across the screen. Each one moves in a small circle.</summary>
    static Vector2 GetSpritePosition(int i, int frame)
    {
        const int Width = 560, Height = 1040, CircleRadius = 30;
        // The factors scatter neighbours: sprite 20 gets 740 % 560 - 280 = -100 and 1820 % 1040 -
        // 520 = 260.
        var center = new Vector2((i * 37 % Width) - (Width / 2), (i * 91 % Height) - (Height / 2));
        // Each frame adds 0.05 radians, so a circle takes about 126 frames. Adding i puts each
        // sprite one frame ahead of the one before.
        float angle = (i + frame) * 0.05f;
        return center + (CircleRadius * new Vector2(MathF.Sin(angle), MathF.Cos(angle)));
    }

    /// <summary>Arranges the text in three columns.</summary>
    static Vector2 GetTextPosition(int i) => new(i % 3 * 200 - 200, i / 3 * 50 - 475);

    /// <summary>
    /// Moves the engine's sprites by the formula that DrawBareFrame uses, which makes the cost of
    /// position changes part of the engine frame.
    /// </summary>
    sealed class Mover : Component
    {
        internal FrameBench Bench { get; set; }

        protected override void OnFrame()
        {
            for (int i = 0; i < SpriteCount; i++)
                Bench.sprites[i].Position = new Vector3(GetSpritePosition(i, Clock.Frame), 0);
        }
    }
}

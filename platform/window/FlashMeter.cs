using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>Tells the developer where the picture flashes so often that it can make people ill.</summary>
sealed class FlashMeter
{
    /// <summary>Halvings of the picture, until a cell of it has 32 units.</summary>
    const int MipLevel = 5;

    internal const int Columns = 20, Rows = 35;

    /// <summary>The part of the picture that is seen sharply; more than a quarter of it must not flash.</summary>
    const int FieldColumns = 11, FieldRows = 8;

    /// <summary>Four flashes, each up and down; three a second are allowed.</summary>
    const int TooManyChanges = 8;

    /// <summary>Smaller changes of the light count as none, and so do those between bright lights.</summary>
    const float MinChange = 0.1f, BrightLimit = 0.8f;

    readonly Cell[] cells = [.. Enumerable.Range(0, Columns * Rows).Select(static _ => new Cell())];
    double lastWarningTime = double.NegativeInfinity;

    RenderTarget2D? downscaled;
    SpriteBatch? batch;

    internal void Update(Texture2D picture, double time)
    {
        var device = picture.GraphicsDevice;
        downscaled ??= new RenderTarget2D(device, Columns << MipLevel, Rows << MipLevel, true, SurfaceFormat.Color, DepthFormat.None);
        batch ??= new SpriteBatch(device);
        device.SetRenderTarget(downscaled);
        batch.Begin(blendState: BlendState.Opaque, samplerState: SamplerState.LinearClamp);
        batch.Draw(picture, downscaled.Bounds, Microsoft.Xna.Framework.Color.White);
        batch.End();
        device.SetRenderTarget(null);
        var pixels = new Microsoft.Xna.Framework.Color[Columns * Rows];
        downscaled.GetData(MipLevel, null, pixels, 0, pixels.Length);
        if (FindFlashes([.. pixels.Select(static pixel => GetLuminance(pixel))], time) is { } warning)
            Log.Line(warning);
    }

    /// <param name="luminances">The light of each cell from 0 to 1, row by row from the top.</param>
    /// <returns>Where it flashes too often, at most once a second.</returns>
    internal string? FindFlashes(float[] luminances, double time)
    {
        for (int i = 0; i < cells.Length; i++)
            cells[i].Update(luminances[i], time);
        if (time - lastWarningTime < 1)
            return null;
        for (int top = 0; top <= Rows - FieldRows; top++)
        {
            for (int left = 0; left <= Columns - FieldColumns; left++)
            {
                var (count, x, y) = (0, 0, 0);
                for (int i = 0; i < FieldColumns * FieldRows; i++)
                {
                    var (column, row) = (left + i % FieldColumns, top + i / FieldColumns);
                    if (cells[row * Columns + column].IsFlashing(time))
                        (count, x, y) = (count + 1, x + 2 * column + 1 - Columns, y + Rows - 2 * row - 1);
                }
                if (count * 4 <= FieldColumns * FieldRows)
                    continue;
                lastWarningTime = time;
                return $"More than three flashes a second around {(x << MipLevel) / count / 2} {(y << MipLevel) / count / 2}: they can make people ill.";
            }
        }
        return null;
    }

    static float GetLuminance(Microsoft.Xna.Framework.Color pixel) =>
        0.2126f * ToLinear(pixel.R) + 0.7152f * ToLinear(pixel.G) + 0.0722f * ToLinear(pixel.B);

    static float ToLinear(byte channel) => MathF.Pow(channel / 255f, 2.2f);

    sealed class Cell
    {
        readonly double[] changeTimes = [.. Enumerable.Repeat(double.NegativeInfinity, TooManyChanges)];
        int changeCount;
        float low = 1, high;
        bool isRising, isFalling;

        internal bool IsFlashing(double time) => time - changeTimes[changeCount % TooManyChanges] < 1 - Clock.Tolerance;

        internal void Update(float luminance, double time)
        {
            (low, high) = (Math.Min(low, luminance), Math.Max(high, luminance));
            if (!isFalling && high - luminance >= MinChange && luminance < BrightLimit)
                (isFalling, isRising, low) = (true, false, luminance);
            else if (!isRising && luminance - low >= MinChange && low < BrightLimit)
                (isFalling, isRising, high) = (false, true, luminance);
            else
                return;
            changeTimes[changeCount++ % TooManyChanges] = time;
        }
    }
}

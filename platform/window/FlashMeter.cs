using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>Warns developers about flashing images that could cause seizures.</summary>
sealed class FlashMeter
{
    /// <summary>The mipmap level in which a pixel covers a cell of 32 × 32 units.</summary>
    const int MipLevel = 5;

    internal const int Columns = 20, Rows = 35;

    const int CellSize = 1 << MipLevel;

    // Size of the area that players see in focus, in cells. At most a quarter of it may flash.
    const int FieldColumns = 11, FieldRows = 8, MaxFlashingCells = FieldColumns * FieldRows / 4;

    /// <summary>
    /// Three flashes per second are allowed. Each consists of two changes, so the eighth change completes the fourth
    /// flash.
    /// </summary>
    const int ChangesBeforeWarning = 8;

    // A change in luminance counts only if it is large enough, and if the darker image is darker than the limit.
    const float MinLuminanceChange = 0.1f, MaxDarkLuminance = 0.8f;

    readonly Cell[] cells = [.. Enumerable.Range(0, Columns * Rows).Select(static _ => new Cell())];
    double lastWarningTime = double.NegativeInfinity;

    RenderTarget2D? downscaledFrame;
    SpriteBatch? batch;

    internal void WarnAboutFlashes(Texture2D frame, double time)
    {
        var device = frame.GraphicsDevice;
        downscaledFrame ??= new RenderTarget2D(
            device, Columns * CellSize, Rows * CellSize, mipMap: true, SurfaceFormat.Color, DepthFormat.None);
        batch ??= new SpriteBatch(device);

        // Draw each cell as a square of pixels. The mipmap reduces it to a single pixel with the average color.
        device.SetRenderTarget(downscaledFrame);
        batch.Begin(blendState: BlendState.Opaque, samplerState: SamplerState.LinearClamp);
        batch.Draw(frame, downscaledFrame.Bounds, Microsoft.Xna.Framework.Color.White);
        batch.End();
        device.SetRenderTarget(null);

        var pixels = new Microsoft.Xna.Framework.Color[Columns * Rows];
        downscaledFrame.GetData(MipLevel, null, pixels, 0, pixels.Length);
        if (FindFlashes([.. pixels.Select(static pixel => GetLuminance(pixel))], time) is { } warning)
            Log.Line(warning);
    }

    /// <summary>
    /// Returns a warning if too much of the screen is flashing. Returns null if not, or if the last warning was less
    /// than a second ago.
    /// </summary>
    /// <param name="luminances">Luminance of each cell from 0 to 1, row by row from the top.</param>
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
                if (FindCenterOfExcessiveFlashing(left, top, time) is not { X: var x, Y: var y })
                    continue;

                lastWarningTime = time;
                return $"More than three flashes per second around {x} {y}. This can cause seizures.";
            }
        }

        return null;
    }

    /// <summary>
    /// Returns the center of the flashing cells in a field, in scene units, or null if too few of them are flashing.
    /// </summary>
    (int X, int Y)? FindCenterOfExcessiveFlashing(int left, int top, double time)
    {
        int flashingCells = 0;
        // Sums of the cells' positions, with the origin at the center of the screen.
        int sumX = 0;
        int sumY = 0;

        for (int row = top; row < top + FieldRows; row++)
        {
            for (int column = left; column < left + FieldColumns; column++)
            {
                if (!cells[row * Columns + column].IsFlashing(time))
                    continue;

                flashingCells++;
                int distanceFromLeft = column * CellSize + CellSize / 2;
                int distanceFromTop = row * CellSize + CellSize / 2;
                sumX += distanceFromLeft - Columns * CellSize / 2;
                sumY += Rows * CellSize / 2 - distanceFromTop;
            }
        }

        if (flashingCells <= MaxFlashingCells)
            return null;
        return (sumX / flashingCells, sumY / flashingCells);
    }

    static float GetLuminance(Microsoft.Xna.Framework.Color pixel) =>
        0.2126f * ToLinear(pixel.R) + 0.7152f * ToLinear(pixel.G) + 0.0722f * ToLinear(pixel.B);

    static float ToLinear(byte channel) => MathF.Pow(channel / 255f, 2.2f);

    sealed class Cell
    {
        readonly double[] changeTimes = [.. Enumerable.Repeat(double.NegativeInfinity, ChangesBeforeWarning)];
        int changeCount;

        /// <summary>Lowest luminance since it last started to fall.</summary>
        float minLuminance = 1;

        /// <summary>Highest luminance since it last started to rise.</summary>
        float maxLuminance;
        bool isRising;
        bool isFalling;

        internal bool IsFlashing(double time) => time - changeTimes[changeCount % ChangesBeforeWarning] < 1 - Clock.Tolerance;

        internal void Update(float luminance, double time)
        {
            minLuminance = Math.Min(minLuminance, luminance);
            maxLuminance = Math.Max(maxLuminance, luminance);

            bool hasFallen = maxLuminance - luminance >= MinLuminanceChange && luminance < MaxDarkLuminance;
            bool hasRisen = luminance - minLuminance >= MinLuminanceChange && minLuminance < MaxDarkLuminance;
            if (hasFallen && !isFalling)
            {
                isFalling = true;
                isRising = false;
                minLuminance = luminance;
                AddChange(time);
            }
            else if (hasRisen && !isRising)
            {
                isFalling = false;
                isRising = true;
                maxLuminance = luminance;
                AddChange(time);
            }
        }

        void AddChange(double time)
        {
            changeTimes[changeCount % ChangesBeforeWarning] = time;
            changeCount++;
        }
    }
}

using Microsoft.Xna.Framework.Graphics;

namespace Platform;

/// <summary>Tells the developer where the picture flashes so often that it can make people ill.</summary>
sealed class FlashMeter
{
    /// <summary>Halvings of the picture, until a cell of it has 32 units.</summary>
    const int Halvings = 5;

    internal const int Columns = 20, Rows = 35;

    /// <summary>The part of the picture that is seen sharply; more than a quarter of it must not flash.</summary>
    const int FieldColumns = 11, FieldRows = 8;

    /// <summary>Four flashes, each up and down; three a second are allowed.</summary>
    const int TooManyChanges = 8;

    /// <summary>Smaller changes of the light count as none, and so do those between bright lights.</summary>
    const float Change = 0.1f, Bright = 0.8f;

    readonly Cell[] cells = [.. Enumerable.Range(0, Columns * Rows).Select(static _ => new Cell())];
    double told = double.NegativeInfinity;

    RenderTarget2D? small;
    SpriteBatch? copies;

    internal void Watch(Texture2D picture, double time)
    {
        var device = picture.GraphicsDevice;
        small ??= new RenderTarget2D(device, Columns << Halvings, Rows << Halvings, true, SurfaceFormat.Color, DepthFormat.None);
        copies ??= new SpriteBatch(device);
        device.SetRenderTarget(small);
        copies.Begin(blendState: BlendState.Opaque, samplerState: SamplerState.LinearClamp);
        copies.Draw(picture, small.Bounds, Microsoft.Xna.Framework.Color.White);
        copies.End();
        device.SetRenderTarget(null);
        var pixels = new Microsoft.Xna.Framework.Color[Columns * Rows];
        small.GetData(Halvings, null, pixels, 0, pixels.Length);
        if (Look([.. pixels.Select(static pixel => Light(pixel))], time) is { } warning)
            Log.Line(warning);
    }

    /// <param name="lights">The light of each cell from 0 to 1, row by row from the top.</param>
    /// <returns>Where it flashes too often, at most once a second.</returns>
    internal string? Look(float[] lights, double time)
    {
        for (int i = 0; i < cells.Length; i++)
            cells[i].Follow(lights[i], time);
        if (time - told < 1)
            return null;
        for (int top = 0; top <= Rows - FieldRows; top++)
        {
            for (int left = 0; left <= Columns - FieldColumns; left++)
            {
                var (count, x, y) = (0, 0, 0);
                for (int i = 0; i < FieldColumns * FieldRows; i++)
                {
                    var (column, row) = (left + i % FieldColumns, top + i / FieldColumns);
                    if (cells[row * Columns + column].Flashes(time))
                        (count, x, y) = (count + 1, x + 2 * column + 1 - Columns, y + Rows - 2 * row - 1);
                }
                if (count * 4 <= FieldColumns * FieldRows)
                    continue;
                told = time;
                return $"More than three flashes a second around {(x << Halvings) / count / 2} {(y << Halvings) / count / 2}: they can make people ill.";
            }
        }
        return null;
    }

    static float Light(Microsoft.Xna.Framework.Color pixel) =>
        0.2126f * Linear(pixel.R) + 0.7152f * Linear(pixel.G) + 0.0722f * Linear(pixel.B);

    static float Linear(byte part) => MathF.Pow(part / 255f, 2.2f);

    sealed class Cell
    {
        readonly double[] changes = [.. Enumerable.Repeat(double.NegativeInfinity, TooManyChanges)];
        int count;
        float low = 1, high;
        bool rises, falls;

        internal bool Flashes(double time) => time - changes[count % TooManyChanges] < 1 - Clock.Tolerance;

        internal void Follow(float light, double time)
        {
            (low, high) = (Math.Min(low, light), Math.Max(high, light));
            if (!falls && high - light >= Change && light < Bright)
                (falls, rises, low) = (true, false, light);
            else if (!rises && light - low >= Change && low < Bright)
                (falls, rises, high) = (false, true, light);
            else
                return;
            changes[count++ % TooManyChanges] = time;
        }
    }
}

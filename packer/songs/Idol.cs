namespace Velmira.Packer;

/// <summary>An idol on stage, with the keyframes of her dance. Times and lengths are in steps of the song.</summary>
/// <param name="sideScale">Her scale at the sides of the stage.</param>
sealed class Idol(Place place, double sideScale)
{
    // Columns of a keyframe in the chart.
    const int MoveColumn = 0, ScaleColumn = 3, TurnColumn = 5, DepthColumn = 7, ColumnCount = 8;

    readonly Dictionary<int, double[]> keyframes = [];
    double x = place.X, y = place.Y;

    public Place Place { get; set; } = place;

    /// <summary>In degrees, counterclockwise.</summary>
    public int Angle { get; private set; }

    /// <summary>Moves the idol to an offset from her place.</summary>
    public void Move(int step, double offsetX, double offsetY, int length)
    {
        double newX = Place.X + offsetX, newY = Place.Y + offsetY;
        SetColumns(step, MoveColumn, newX - x, newY - y, length);
        (x, y) = (newX, newY);
    }

    public void Hop(int step, int height)
    {
        Move(step, 0, height, length: 1);
        Move(step + 2, 0, 0, length: 1);
    }

    /// <summary>Scales the idol relative to her usual size. The one in the center is larger than the others.</summary>
    public void Scale(int step, double factor, int length)
    {
        double usualScale = Place == Place.Center ? sideScale + 0.1 : sideScale;
        SetColumns(step, ScaleColumn, usualScale * factor, length);
    }

    public void Turn(int step, int angle, int length)
    {
        SetColumns(step, TurnColumn, angle - Angle, length);
        Angle = angle;
    }

    /// <summary>Turns the idol away from the center of the stage.</summary>
    public void TurnOutward(int step, int angle, int length) => Turn(step, -Math.Sign(Place.X) * angle, length);

    /// <summary>Draws the idol in front of the others. In the center she stays behind, so that she hides no face.</summary>
    public void BringToFront(int step) => SetColumns(step, DepthColumn, Place == Place.Center ? 1 : 3);

    public void ResetDepth(int step) => SetColumns(step, DepthColumn, Place == Place.Center ? 1 : 2);

    /// <summary>Moves the idol to her place, in her usual size and depth.</summary>
    public void Return(int step, int length)
    {
        Move(step, 0, 0, length);
        Scale(step, 1, length);
        ResetDepth(step);
    }

    /// <summary>Returns the keyframe of a step as columns of the chart. Those without a change are empty.</summary>
    public string FormatKeyframe(int step) =>
        string.Join(',', keyframes.GetValueOrDefault(step, new double[ColumnCount]).Select(number => $"{number:0.###;-0.###;#}"));

    void SetColumns(int step, int firstColumn, params double[] numbers)
    {
        keyframes.TryAdd(step, new double[ColumnCount]);
        numbers.CopyTo(keyframes[step], firstColumn);
    }
}

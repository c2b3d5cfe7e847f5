namespace net;

public static class Tutorial
{
    /// <summary>
    /// Number of tutorial steps, and the value of <see cref="ProfileInfo.stepId"/> after the tutorial.
    /// </summary>
    public const int StepCount = 3;
}

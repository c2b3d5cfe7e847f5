namespace net;

/// <summary>Values of <see cref="ResponseCardComposite.state"/>: how much experience a lesson gives.</summary>
public static class LessonGrade
{
    public const int Normal = 1, VeryGood = 2, Great = 3;
}

namespace net;

/// <summary>Results of a lesson, from worst to best. Values of <see cref="ResponseCardComposite.state"/>.</summary>
public static class LessonGrade
{
    public const int Normal = 1, VeryGood = 2, Great = 3;
}

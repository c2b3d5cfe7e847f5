namespace Platform;

/// <summary>
/// Order in which a component runs in each step of the frame. Lower numbers run first. The default is 0.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class StepOrderAttribute(int order) : Attribute
{
    public int Order { get; } = order;
}

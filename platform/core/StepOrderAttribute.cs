namespace Platform;

/// <summary>
/// Sets the order in which components run within a step of the frame, such as <see cref="Component.OnFrame"/>. Lower
/// numbers run first. The default is 0.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class StepOrderAttribute(int order) : Attribute
{
    public int Order { get; } = order;
}

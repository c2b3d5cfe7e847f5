namespace Platform;

/// <summary>Makes a component run before others (below 0) or after them (above 0) in each step of the frame.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class StepOrderAttribute(int order) : Attribute
{
    public int Order { get; } = order;
}

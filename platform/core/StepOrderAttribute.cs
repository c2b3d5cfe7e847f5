namespace Platform;

/// <summary>Places a component's steps before (below 0) or after (above 0) those of the others.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class StepOrderAttribute(int order) : Attribute
{
    public int Order { get; } = order;
}

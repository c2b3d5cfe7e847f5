using System.Numerics;

namespace Platform;

/// <summary>A scene object as a file describes it. What is null stays as the template has it.</summary>
sealed class ObjectPlan(int line)
{
    internal int Line => line;

    internal string? Name { get; set; }

    internal string? Tag { get; set; }

    internal string? Layer { get; set; }

    internal Vector3? Position { get; set; }

    internal Vector3? Angles { get; set; }

    internal Vector3? Scale { get; set; }

    internal bool? Active { get; set; }

    internal bool Keep { get; set; }

    /// <summary>The template that the object is a copy of.</summary>
    internal string? Template { get; set; }

    /// <summary>The descendant of that template that is changed.</summary>
    internal string? At { get; set; }

    internal List<ComponentPlan> Components { get; } = [];

    internal List<ObjectPlan> Children { get; } = [];
}

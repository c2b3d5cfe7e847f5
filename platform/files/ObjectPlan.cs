using System.Numerics;

namespace Platform;

/// <summary>A scene object as described in a scene file. Properties that are null keep the template's values.</summary>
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

    /// <summary>The template to clone, or null.</summary>
    internal string? Template { get; set; }

    /// <summary>Path of the object inside the template that this one changes, or null.</summary>
    internal string? At { get; set; }

    internal List<ComponentPlan> Components { get; } = [];

    internal List<ObjectPlan> Children { get; } = [];
}

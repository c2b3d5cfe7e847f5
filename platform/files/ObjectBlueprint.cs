using System.Numerics;

namespace Platform;

/// <summary>A scene object as described in a scene file. Null means that the file doesn't set the property.</summary>
sealed class ObjectBlueprint(int line)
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

    /// <summary>Path of the template to copy, or null.</summary>
    internal string? Template { get; set; }

    /// <summary>Path of the object to change inside the template, or null if this isn't an <c>At</c> element.</summary>
    internal string? ExistingChildPath { get; set; }

    internal List<ComponentBlueprint> Components { get; } = [];

    internal List<ObjectBlueprint> Children { get; } = [];
}

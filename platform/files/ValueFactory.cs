namespace Platform;

/// <summary>Creates a value from a scene file for a component of the given object.</summary>
delegate object? ValueFactory(SceneBuilder builder, SceneObject owner);

namespace Platform;

/// <summary>
/// A value in a scene file: the member to set, and a function that creates the value for a given object.
/// </summary>
sealed record Setting(Member Member, Func<SceneBuilder, SceneObject, object?> CreateValue, int Line);

namespace Platform;

/// <summary>One value of a file: the member that takes it and how it is made for an object that is being built.</summary>
sealed record Setting(Member Member, Func<SceneBuilder, SceneObject, object?> CreateValue, int Line);

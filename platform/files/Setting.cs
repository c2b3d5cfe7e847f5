namespace Platform;

/// <summary>A member that a scene file sets, and a function that creates the value for a given object.</summary>
sealed record Setting(Member Member, ValueFactory CreateValue, int Line);

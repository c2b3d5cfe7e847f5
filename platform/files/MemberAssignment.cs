namespace Platform;

/// <summary>A member that a scene file sets, and a function that creates the value for a given object.</summary>
sealed record MemberAssignment(Member Member, ValueFactory CreateValue, int Line);

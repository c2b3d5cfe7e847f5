namespace Platform;

/// <summary>A component as described in a scene file.</summary>
sealed record ComponentBlueprint(Type Type, List<MemberAssignment> Settings, int Line);

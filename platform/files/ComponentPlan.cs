namespace Platform;

/// <summary>A component as described in a scene file.</summary>
sealed record ComponentPlan(Type Type, List<MemberAssignment> Settings, int Line);

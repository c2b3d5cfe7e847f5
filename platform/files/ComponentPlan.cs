namespace Platform;

/// <summary>A component as described in a scene file.</summary>
sealed record ComponentPlan(Type Type, List<Setting> Settings, int Line);

namespace Platform;

/// <summary>A component as a file describes it.</summary>
sealed record ComponentPlan(Type Type, List<Setting> Settings, int Line);

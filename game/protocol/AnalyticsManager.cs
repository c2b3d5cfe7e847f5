namespace Velmira;

/// <summary>Nothing is measured; scenes may carry the component all the same.</summary>
public class AnalyticsManager : Component;

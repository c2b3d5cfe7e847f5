namespace Velmira;

/// <summary>One bundle, as the bundle list tells it.</summary>
public class BundleData
{
    public string name = "";

    /// <summary>Higher ones are fetched first.</summary>
    public int priority;

    /// <summary>The bundle that must be there before this one; null or empty for none.</summary>
    public string? parent = "";

    public List<string> children = [];
}

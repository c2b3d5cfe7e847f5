namespace Velmira;

/// <summary>Entry in the bundle list.</summary>
public class BundleData
{
    public string name = "";

    /// <summary>Bundles with a higher priority are downloaded first.</summary>
    public int priority;

    /// <summary>Name of the bundle that must be loaded before this one. Null or empty if there is none.</summary>
    public string? parent = "";

    public List<string> children = [];
}

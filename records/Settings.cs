namespace Velmira;

/// <summary>What a deployment decides. Game and server read the same values.</summary>
public static class Settings
{
    /// <summary>Serves the configuration document, and the game itself until that document names another address.</summary>
    public static string Host { get; set; } = "http://127.0.0.1:8640";

    /// <summary>Stands in the place of the digest while the digest of a request is computed.</summary>
    public const string DigestWord = "iumb";

    /// <summary>Key and vector of the master-data cache and of enciphered bundles.</summary>
    public const string DataKey = "yurb5YhOEHbg3m3iIBzhGWPf212orqgL", DataVector = "9qNssfZ0Hc9q4ZhRYdMdJ5M2RzAEb6WL";

    /// <summary>Key and vector of the time of the last save.</summary>
    public const string SaveTimeKey = "yoZ4N7iSgU62uQnR8uCScpm9sB3tpcM4", SaveTimeVector = "Zju5ZHxPdldYNw8hRaT4IP6i8PQeMo7g";
}

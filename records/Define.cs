namespace vosk;

/// <summary>Selects the entry of the configuration document for this version of the game.</summary>
public static class Define
{
    public const int loginServerId = 9;
    public const string requestConfigVersion_iOS = "1000045";
}

namespace vosk;

/// <summary>Constants that select this game version's entry in the server's configuration document.</summary>
public static class Define
{
    public const int loginServerId = 9;
    public const string requestConfigVersion_iOS = "1000045";
}

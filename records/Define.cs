namespace vosk;

/// <summary>Which entry of the configuration document this build uses.</summary>
public static class Define
{
    public const int loginServerId = 9;
    public const string requestConfigVersion_iOS = "1000045";
}

namespace vosk;

public class AssetLoadException(string assetName, Exception? innerEx)
    : AppException(WebApiErrorCode.ASSET_LOAD, $"assetName: '{assetName}'", innerEx)
{
    public readonly string assetName = assetName;

    public AssetLoadException(string assetName) : this(assetName, null)
    {
    }
}

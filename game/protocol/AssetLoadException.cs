namespace vosk;

public class AssetLoadException(string assetName, Exception? innerEx = null)
    : AppException(WebApiErrorCode.ASSET_LOAD, $"assetName: '{assetName}'", innerEx)
{
    public readonly string assetName = assetName;
}

using System.Collections;
using System.Text.Json;
using net;
using vosk;

namespace Velmira;

/// <summary>
/// The result of a finished puzzle, stored on this device until the server has received it. If the game is closed
/// earlier, the next login sends it. During the rhythm game, it doesn't include the rhythm bonus yet.
/// </summary>
public static class UnsentResult
{
    const string Key = "stage.unsentResult";

    public static void Save(RequestStoryPuzzleResult result)
    {
        Prefs.Set(Key, AesCrypt.EncryptRJ256(RecordJson.WriteText(result)));
        Prefs.Save();
    }

    public static void Delete() => Prefs.Delete(Key);

    /// <summary>Sends the stored result, if there is one. Call this before fetching the player data.</summary>
    public static IEnumerator Send()
    {
        if (Load() is not { } result)
            yield break;

        int? error = null;
        CommonDialog.Instance.DisableWebAPIError(true);
        WebAPI.StoryPuzzleResult((_, error_code) => error = error_code, result);
        while (error == null)
            yield return null;
        CommonDialog.Instance.DisableWebAPIError(false);

        // The server rejects the result if it has already counted the stage. After any other error, keep it.
        if (error is 0 or SystemErrorCode.STAGE_NOT_EXIST)
            Delete();
    }

    /// <summary>Returns null if there is no result or if it's corrupted.</summary>
    static RequestStoryPuzzleResult? Load()
    {
        if (!Prefs.Has(Key))
            return null;

        try
        {
            return RecordJson.Read<RequestStoryPuzzleResult>(AesCrypt.DecryptRJ256(Prefs.GetString(Key)));
        }
        catch (Exception e) when (e is FormatException or ArgumentException or JsonException)
        {
            return null;
        }
    }
}

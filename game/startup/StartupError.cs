using System.Net.Sockets;
using Microsoft.Data.Sqlite;
using Velmira.Server;

namespace Velmira;

/// <summary>Says in a player's words why the game cannot open.</summary>
static class StartupError
{
    const int SqliteReadOnly = 8, SqliteIoError = 10, SqliteCorrupt = 11, SqliteCannotOpen = 14, SqliteNoDatabase = 26;
    const int WindowsWriteProtected = unchecked((int)0x80070013), UnixReadOnly = 30;

    const string SavesAreSafeText = "セーブデータは、そのまま残っています。";

    /// <summary>In use, reserved or forbidden: another one will do.</summary>
    public static bool IsPortError(Exception? exception) => exception != null && (exception is SocketException || IsPortError(exception.InnerException));

    /// <param name="savesFolder">The folder of the players.</param>
    /// <returns>Null for a fault of the program itself.</returns>
    public static string? GetMessage(Exception exception, string savesFolder) => exception switch
    {
        _ when FindBlockingFile(savesFolder) is { } file =>
            $"ここには、セーブデータの\nフォルダがあるはずです。\nこのファイルを、べつの場所に\nうつしてください。\n{file}",
        _ when DiskErrors.IsDiskFull(exception, savesFolder) => $"ディスクがいっぱいです。\nあきをふやしてから、\nもう一度開いてください。\n{SavesAreSafeText}",
        SqliteException { SqliteErrorCode: SqliteReadOnly or SqliteCannotOpen } or UnauthorizedAccessException
            or IOException { HResult: WindowsWriteProtected or UnixReadOnly } => $"このフォルダに書きこめません。\n{savesFolder}\n{SavesAreSafeText}",
        SqliteException { SqliteErrorCode: SqliteCorrupt or SqliteNoDatabase } =>
            $"セーブデータがこわれています。\nはじめから遊ぶには、このフォルダを\nべつの場所にうつしてください。\n{savesFolder}",
        SqliteException { SqliteErrorCode: SqliteIoError } =>
            $"セーブデータを読めません。\nディスクをたしかめて、もう一度\n開いてください。はじめから遊ぶには、\nこのフォルダをべつの場所に\nうつしてください。\n{savesFolder}",
        NewerVersionException =>
            $"新しいヴェルミラで遊んだあとなので、\nこの古いヴェルミラ（Ver.{Device.AppVersion}）は\n開けません。\n新しいほうを開いてください。\n{SavesAreSafeText}",
        SqliteException => $"セーブデータを読めません。\n{savesFolder}\n{exception.Message}",
        NoGraphicsException =>
            $"このパソコンでは画面を出せません。\nグラフィックドライバー（OpenGL）を\n入れるか、あたらしくしてください。\n{SavesAreSafeText}",
        // The settings are read by the first who asks for one. Who opens the program inside a ZIP file has nothing beside it.
        _ when exception is TypeInitializationException or FormatException or IOException || IsMissingLibrary(exception) =>
            $"ゲームのファイルがこわれています。\nZIPファイルなら、ぜんぶ展開してから\n開いてください。それでもだめなら、\nゲームを入れなおしてください。\n{SavesAreSafeText}\n{GetCause(exception)}",
        _ => null,
    };

    /// <summary>One that lies beside the program is missing, or only half there.</summary>
    static bool IsMissingLibrary(Exception exception) => exception.GetBaseException() is DllNotFoundException or BadImageFormatException;

    /// <summary>Of a library, Linux goes on to tell every place where it looked: so much that nobody could read the words above.</summary>
    static string GetCause(Exception exception) =>
        IsMissingLibrary(exception) ? exception.GetBaseException().Message.Split(". ")[0] : exception.GetBaseException().Message;

    /// <summary>What lies where the folder, or one above it, should be.</summary>
    static string? FindBlockingFile(string? folder)
    {
        while (folder != null && !File.Exists(folder)) folder = Path.GetDirectoryName(folder);
        return folder;
    }
}

using System.Net.Sockets;
using Microsoft.Data.Sqlite;
using Velmira.Server;

namespace Velmira;

/// <summary>Explains to players why the game can't start.</summary>
static class StartupError
{
    const int SqliteReadOnly = 8, SqliteIoError = 10, SqliteCorrupt = 11, SqliteCannotOpen = 14, SqliteNoDatabase = 26;
    const int WindowsWriteProtected = unchecked((int)0x80070013), UnixReadOnly = 30;

    const string SavesAreSafeText = "セーブデータは、そのまま残っています。";

    /// <summary>Returns whether the server can't use its port. Another port might work.</summary>
    public static bool IsPortError(Exception? exception)
    {
        for (; exception != null; exception = exception.InnerException)
        {
            if (exception is SocketException)
                return true;
        }

        return false;
    }

    /// <param name="savesFolder">The folder with the players' data.</param>
    /// <returns>The message to show, or null if the error is a bug in the program.</returns>
    public static string? GetMessage(Exception exception, string savesFolder)
    {
        if (FindBlockingFile(savesFolder) is { } file)
            return $"ここには、セーブデータの\nフォルダがあるはずです。\nこのファイルを、べつの場所に\nうつしてください。\n{file}";
        if (DiskErrors.IsDiskFull(exception, savesFolder))
            return $"ディスクがいっぱいです。\nあきをふやしてから、\nもう一度開いてください。\n{SavesAreSafeText}";
        if (IsWriteProtected(exception))
            return $"このフォルダに書きこめません。\n{savesFolder}\n{SavesAreSafeText}";
        if (exception is SqliteException databaseError)
            return GetDatabaseMessage(databaseError, savesFolder);
        if (exception is NewerVersionException)
            return $"新しいヴェルミラで遊んだあとなので、\nこの古いヴェルミラ（Ver.{Device.AppVersion}）は\n開けません。\n新しいほうを開いてください。\n{SavesAreSafeText}";
        if (exception is NoGraphicsException)
            return $"このパソコンでは画面を出せません。\nグラフィックドライバー（OpenGL）を\n入れるか、あたらしくしてください。\n{SavesAreSafeText}";

        // Missing settings cause a TypeInitializationException, for example if the game is opened inside a ZIP file.
        if (exception is TypeInitializationException or FormatException or IOException || IsMissingLibrary(exception))
            return $"ゲームのファイルがこわれています。\nZIPファイルなら、ぜんぶ展開してから\n開いてください。それでもだめなら、\nゲームを入れなおしてください。\n{SavesAreSafeText}\n{GetCause(exception)}";

        return null;
    }

    static bool IsWriteProtected(Exception exception) => exception
        is UnauthorizedAccessException
        or SqliteException { SqliteErrorCode: SqliteReadOnly or SqliteCannotOpen }
        or IOException { HResult: WindowsWriteProtected or UnixReadOnly };

    static string GetDatabaseMessage(SqliteException exception, string savesFolder) => exception.SqliteErrorCode switch
    {
        SqliteCorrupt or SqliteNoDatabase =>
            $"セーブデータがこわれています。\nはじめから遊ぶには、このフォルダを\nべつの場所にうつしてください。\n{savesFolder}",
        SqliteIoError =>
            $"セーブデータを読めません。\nディスクをたしかめて、もう一度\n開いてください。はじめから遊ぶには、\nこのフォルダをべつの場所に\nうつしてください。\n{savesFolder}",
        _ => $"セーブデータを読めません。\n{savesFolder}\n{exception.Message}",
    };

    /// <summary>Returns whether the exception was caused by a missing or corrupted library.</summary>
    static bool IsMissingLibrary(Exception exception) => exception.GetBaseException() is DllNotFoundException or BadImageFormatException;

    /// <summary>Returns the original error message.</summary>
    static string GetCause(Exception exception)
    {
        string message = exception.GetBaseException().Message;
        // On Linux, the first sentence is followed by a long list of searched paths.
        return IsMissingLibrary(exception) ? message.Split(". ")[0] : message;
    }

    /// <summary>
    /// Returns the file that blocks the folder by having the same path as the folder or one of its parents. Returns null
    /// if there is none.
    /// </summary>
    static string? FindBlockingFile(string? folder)
    {
        string? path = folder;
        while (path != null && !File.Exists(path))
            path = Path.GetDirectoryName(path);
        return path;
    }
}

using System.Net.Sockets;
using Microsoft.Data.Sqlite;
using Velmira.Server;

namespace Velmira;

/// <summary>Says in a player's words why the game cannot open.</summary>
static class StartTrouble
{
    const int SqliteReadOnly = 8, SqliteDiskFault = 10, SqliteCorrupt = 11, SqliteCannotOpen = 14, SqliteNoDatabase = 26;
    const int WindowsWriteProtected = unchecked((int)0x80070013), UnixReadOnly = 30;

    const string SavesAreSafe = "セーブデータは、そのまま残っています。";

    /// <summary>In use, reserved or forbidden: another one will do.</summary>
    public static bool IsAboutPort(Exception? trouble) => trouble != null && (trouble is SocketException || IsAboutPort(trouble.InnerException));

    /// <param name="saves">The folder of the players.</param>
    /// <returns>Null for a fault of the program itself.</returns>
    public static string? Tell(Exception trouble, string saves) => trouble switch
    {
        _ when FileInPlaceOf(saves) is { } file =>
            $"ここには、セーブデータの\nフォルダがあるはずです。\nこのファイルを、べつの場所に\nうつしてください。\n{file}",
        _ when DiskRoom.IsLacking(trouble, saves) => $"ディスクがいっぱいです。\nあきをふやしてから、\nもう一度開いてください。\n{SavesAreSafe}",
        SqliteException { SqliteErrorCode: SqliteReadOnly or SqliteCannotOpen } or UnauthorizedAccessException
            or IOException { HResult: WindowsWriteProtected or UnixReadOnly } => $"このフォルダに書きこめません。\n{saves}\n{SavesAreSafe}",
        SqliteException { SqliteErrorCode: SqliteCorrupt or SqliteNoDatabase } =>
            $"セーブデータがこわれています。\nはじめから遊ぶには、このフォルダを\nべつの場所にうつしてください。\n{saves}",
        SqliteException { SqliteErrorCode: SqliteDiskFault } =>
            $"セーブデータを読めません。\nディスクをたしかめて、もう一度\n開いてください。はじめから遊ぶには、\nこのフォルダをべつの場所に\nうつしてください。\n{saves}",
        NewerVersionException =>
            $"新しいヴェルミラで遊んだあとなので、\nこの古いヴェルミラ（Ver.{Device.AppVersion}）は\n開けません。\n新しいほうを開いてください。\n{SavesAreSafe}",
        SqliteException => $"セーブデータを読めません。\n{saves}\n{trouble.Message}",
        NoGraphicsException =>
            $"このパソコンでは画面を出せません。\nグラフィックドライバー（OpenGL）を\n入れるか、あたらしくしてください。\n{SavesAreSafe}",
        // The settings are read by the first who asks for one. Who opens the program inside a ZIP file has nothing beside it.
        _ when trouble is TypeInitializationException or FormatException or IOException || LacksLibrary(trouble) =>
            $"ゲームのファイルがこわれています。\nZIPファイルなら、ぜんぶ展開してから\n開いてください。それでもだめなら、\nゲームを入れなおしてください。\n{SavesAreSafe}\n{CauseOf(trouble)}",
        _ => null,
    };

    /// <summary>One that lies beside the program is missing, or only half there.</summary>
    static bool LacksLibrary(Exception trouble) => trouble.GetBaseException() is DllNotFoundException or BadImageFormatException;

    /// <summary>Of a library, Linux goes on to tell every place where it looked: so much that nobody could read the words above.</summary>
    static string CauseOf(Exception trouble) =>
        LacksLibrary(trouble) ? trouble.GetBaseException().Message.Split(". ")[0] : trouble.GetBaseException().Message;

    /// <summary>What lies where the folder, or one above it, should be.</summary>
    static string? FileInPlaceOf(string? folder)
    {
        while (folder != null && !File.Exists(folder)) folder = Path.GetDirectoryName(folder);
        return folder;
    }
}

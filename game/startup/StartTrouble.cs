using System.Net.Sockets;
using Microsoft.Data.Sqlite;

namespace Velmira;

/// <summary>Says in a player's words why the game cannot open.</summary>
static class StartTrouble
{
    const int SqliteFull = 13, SqliteReadOnly = 8, SqliteCannotOpen = 14, SqliteInputOutput = 10;
    const int WindowsDiskFull = unchecked((int)0x80070070), UnixDiskFull = 28;

    /// <summary>With less on the disk the saves cannot even be opened, and SQLite does not say why.</summary>
    const long LeastRoom = 1 << 20;

    const string SavesAreSafe = "セーブデータは、そのまま残っています。";

    /// <summary>In use, reserved or forbidden: another one will do.</summary>
    public static bool IsAboutPort(Exception? trouble) => trouble != null && (trouble is SocketException || IsAboutPort(trouble.InnerException));

    /// <returns>Null for a fault of the program itself.</returns>
    public static string? Tell(Exception trouble, string saves) => trouble switch
    {
        _ when IsAboutRoom(trouble, saves) => $"ディスクがいっぱいです。\nあきをふやしてから、\nもう一度開いてください。\n{SavesAreSafe}",
        SqliteException { SqliteErrorCode: SqliteReadOnly or SqliteCannotOpen } or UnauthorizedAccessException =>
            $"このフォルダに書きこめません。\n{saves}\n{SavesAreSafe}",
        SqliteException => $"セーブデータを読めません。\n{saves}\n{trouble.Message}",
        FormatException or IOException => $"ゲームのファイルがこわれています。\nゲームを入れなおしてください。\n{SavesAreSafe}\n{trouble.Message}",
        _ => null,
    };

    static bool IsAboutRoom(Exception trouble, string saves) => trouble switch
    {
        SqliteException { SqliteErrorCode: SqliteInputOutput } => new DriveInfo(saves).AvailableFreeSpace < LeastRoom,
        SqliteException { SqliteErrorCode: SqliteFull } or IOException { HResult: WindowsDiskFull or UnixDiskFull } => true,
        _ => false,
    };
}

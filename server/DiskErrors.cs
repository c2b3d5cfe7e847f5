using Microsoft.Data.Sqlite;

namespace Velmira.Server;

public static class DiskErrors
{
    const int WindowsDiskFull = unchecked((int)0x80070070), UnixDiskFull = 28;

    /// <summary>
    /// Free space in bytes that SQLite needs to open the database. With less, it reports only a general I/O error.
    /// </summary>
    const long MinFreeSpace = 1 << 20;

    /// <param name="folder">Folder of the player database.</param>
    public static bool IsDiskFull(Exception error, string folder) => error switch
    {
        SqliteException { SqliteErrorCode: SQLitePCL.raw.SQLITE_IOERR } => new DriveInfo(folder).AvailableFreeSpace < MinFreeSpace,
        SqliteException { SqliteErrorCode: SQLitePCL.raw.SQLITE_FULL } or IOException { HResult: WindowsDiskFull or UnixDiskFull } => true,
        _ => false,
    };
}

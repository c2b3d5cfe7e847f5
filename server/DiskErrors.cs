using Microsoft.Data.Sqlite;

namespace Velmira.Server;

/// <summary>Tells a full disk from other trouble.</summary>
public static class DiskErrors
{
    const int WindowsDiskFull = unchecked((int)0x80070070), UnixDiskFull = 28;

    /// <summary>With less on the disk the players cannot even be opened, and SQLite does not say why.</summary>
    const long MinFreeSpace = 1 << 20;

    /// <param name="folder">Where the players lie.</param>
    public static bool IsDiskFull(Exception error, string folder) => error switch
    {
        SqliteException { SqliteErrorCode: SQLitePCL.raw.SQLITE_IOERR } => new DriveInfo(folder).AvailableFreeSpace < MinFreeSpace,
        SqliteException { SqliteErrorCode: SQLitePCL.raw.SQLITE_FULL } or IOException { HResult: WindowsDiskFull or UnixDiskFull } => true,
        _ => false,
    };
}

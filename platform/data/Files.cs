namespace Platform;

/// <summary>
/// Reads and writes files in the player's data folder, which only the current user can access. If a write fails, the
/// old file stays intact.
/// </summary>
public static class Files
{
    const UnixFileMode PrivateFileMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
    const UnixFileMode PrivateFolderMode = PrivateFileMode | UnixFileMode.UserExecute;

    // HResult codes for a file that another program has locked.
    const int WindowsFileInUse = unchecked((int)0x80070020), LinuxFileInUse = 11, MacFileInUse = 35;

    const int MaxRetryMilliseconds = 128;

    /// <summary>Path of the data folder. The environment variable VELMIRA_DATA overrides the default.</summary>
    public static string Folder { get; private set; } = GetDataFolder();

    /// <summary>Returns the contents of a file, or null if it doesn't exist.</summary>
    public static byte[]? Read(string name)
    {
        string? path = GetPath(name);
        return path != null && File.Exists(path) ? File.ReadAllBytes(path) : null;
    }

    public static void Write(string name, byte[] data)
    {
        string path = GetPath(name) ?? throw new ArgumentException($"\"{name}\" is outside the data folder.");
        CreateFolder(Path.GetDirectoryName(path)!);

        // Always use the same temporary name. If the game is killed while writing, the next write replaces the
        // incomplete file.
        string temporaryPath = path + ".half";

        try
        {
            using (var file = Open(temporaryPath, new() { Mode = FileMode.Create, Access = FileAccess.Write }))
            {
                file.Write(data);
                file.Flush(flushToDisk: true);
            }

            Replace(path, temporaryPath);
        }
        catch
        {
            File.Delete(temporaryPath);
            throw;
        }
    }

    /// <summary>Renames a file. Unlike a copy, this works even if the disk is full.</summary>
    internal static void Rename(string name, string newName) =>
        File.Move(Path.Combine(Folder, name), Path.Combine(Folder, newName), overwrite: true);

    /// <summary>
    /// Creates a lock file, which is deleted when the stream is disposed. Returns null if the lock is already held.
    /// </summary>
    public static FileStream? Lock(string name)
    {
        CreateFolder(Folder);
        string path = GetPath(name) ?? throw new ArgumentException($"\"{name}\" is outside the data folder.");

        var options = new FileStreamOptions
        {
            Mode = FileMode.OpenOrCreate,
            Access = FileAccess.ReadWrite,
            Share = FileShare.None,
            Options = FileOptions.DeleteOnClose,
        };

        try
        {
            return Open(path, options);
        }
        catch (IOException e) when (e.HResult is WindowsFileInUse or LinuxFileInUse or MacFileInUse)
        {
            return null;
        }
    }

    /// <summary>Switches to another data folder and discards the preferences from the old one.</summary>
    internal static void UseFolder(string folder)
    {
        Folder = GetFullPath(folder);
        Prefs.Unload();
    }

    /// <summary>Returns the full path, or null if the file would be outside the data folder.</summary>
    internal static string? GetPath(string name)
    {
        string path = Path.GetFullPath(Path.Combine(Folder, name));
        return path.StartsWith(Folder + Path.DirectorySeparatorChar, StringComparison.Ordinal) ? path : null;
    }

    /// <summary>
    /// Replaces a file. Retries for a moment, because on Windows this fails while a virus scanner reads the new file.
    /// </summary>
    static void Replace(string path, string temporaryPath)
    {
        for (int delay = 1; ; delay *= 2)
        {
            try
            {
                File.Move(temporaryPath, path, overwrite: true);
                return;
            }
            catch (Exception e) when (delay <= MaxRetryMilliseconds && e is IOException or UnauthorizedAccessException)
            {
                Thread.Sleep(delay);
            }
        }
    }

    /// <summary>
    /// Opens a file. Makes new files accessible only to the current user, because other users could otherwise lock
    /// them.
    /// </summary>
    static FileStream Open(string path, FileStreamOptions options)
    {
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = PrivateFileMode;
        return new FileStream(path, options);
    }

    static void CreateFolder(string path)
    {
        if (OperatingSystem.IsWindows())
            Directory.CreateDirectory(path);
        else
            Directory.CreateDirectory(path, PrivateFolderMode);
    }

    internal static string GetDataFolder()
    {
        string? customFolder = Environment.GetEnvironmentVariable("VELMIRA_DATA");
        if (!string.IsNullOrEmpty(customFolder))
            return GetFullPath(customFolder);

        // Don't verify that the folder exists: it may be missing for a new user.
        string dataFolder = Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify);
        return Path.Combine(dataFolder, "Velmira");
    }

    static string GetFullPath(string folder) => Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder));
}

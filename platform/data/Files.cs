namespace Platform;

/// <summary>The player's data folder, readable by this user only. A file is replaced whole or not at all.</summary>
public static class Files
{
    const UnixFileMode PrivateFileMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
    const UnixFileMode PrivateFolderMode = PrivateFileMode | UnixFileMode.UserExecute;

    const int WindowsFileInUse = unchecked((int)0x80070020), LinuxFileInUse = 11, MacFileInUse = 35;

    /// <summary>Milliseconds.</summary>
    const int MaxRetryDelay = 128;

    /// <summary>Set VELMIRA_DATA to play with another folder.</summary>
    public static string Folder { get; private set; } = GetDefaultFolder();

    /// <summary>The file's bytes, or null when there is none.</summary>
    public static byte[]? Read(string name)
    {
        string? path = GetPath(name);
        return path != null && File.Exists(path) ? File.ReadAllBytes(path) : null;
    }

    public static void Write(string name, byte[] data)
    {
        string path = GetPath(name) ?? throw new ArgumentException($"\"{name}\" lies outside the data folder.");
        CreateFolder(Path.GetDirectoryName(path)!);
        // Always the same: what a game that was ended left half written goes with the next write.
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

    /// <summary>Gives a file another name, which a full disk allows too.</summary>
    internal static void Rename(string name, string newName) => File.Move(Path.Combine(Folder, name), Path.Combine(Folder, newName), overwrite: true);

    /// <summary>Holds a name for as long as the result is not disposed; null while another program holds it.</summary>
    public static FileStream? Lock(string name)
    {
        CreateFolder(Folder);
        string path = GetPath(name) ?? throw new ArgumentException($"\"{name}\" lies outside the data folder.");
        try
        {
            return Open(path, new() { Mode = FileMode.OpenOrCreate, Access = FileAccess.ReadWrite, Share = FileShare.None, Options = FileOptions.DeleteOnClose });
        }
        catch (IOException e) when (e.HResult is WindowsFileInUse or LinuxFileInUse or MacFileInUse)
        {
            return null;
        }
    }

    /// <summary>Another player's folder; what was read from the old one is forgotten.</summary>
    internal static void Use(string folder)
    {
        Folder = GetFullPath(folder);
        Prefs.Unload();
    }

    /// <summary>Null for a name that leads out of the folder.</summary>
    internal static string? GetPath(string name)
    {
        string path = Path.GetFullPath(Path.Combine(Folder, name));
        return path.StartsWith(Folder + Path.DirectorySeparatorChar, StringComparison.Ordinal) ? path : null;
    }

    /// <summary>Windows moves and replaces no file that a virus scanner looks at, as it does whenever one was written.</summary>
    static void Replace(string path, string temporaryPath)
    {
        for (int delay = 1; ; delay *= 2)
        {
            try
            {
                File.Move(temporaryPath, path, overwrite: true);
                return;
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException && delay <= MaxRetryDelay)
            {
                Thread.Sleep(delay);
            }
        }
    }

    /// <summary>Other users may not even read it: that would be enough to hold it.</summary>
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

    internal static string GetDefaultFolder()
    {
        string? chosen = Environment.GetEnvironmentVariable("VELMIRA_DATA");
        if (!string.IsNullOrEmpty(chosen))
            return GetFullPath(chosen);
        // Not verified: a new user has no such folder before the first program makes it.
        string data = Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify);
        return Path.Combine(data, "Velmira");
    }

    static string GetFullPath(string folder) => Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder));
}

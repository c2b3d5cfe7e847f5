namespace Velmira.Tests;

static class BadSector
{
    /// <summary>The file is there, but its first byte fails to be read.</summary>
    public static void PutUnder(string file)
    {
        File.Delete(file);
        File.CreateSymbolicLink(file, "/proc/self/mem");
    }
}

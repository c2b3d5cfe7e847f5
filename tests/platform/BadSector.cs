namespace Velmira.Tests;

static class BadSector
{
    /// <summary>Replaces a file with one that exists but can't be read.</summary>
    public static void Simulate(string file)
    {
        File.Delete(file);
        File.CreateSymbolicLink(file, "/proc/self/mem");
    }
}

using System.Diagnostics;

namespace Velmira.Packer;

public static class Program
{
    public static int Main(string[] args)
    {
        if (args is not [var sources, var artifacts])
        {
            Console.Error.WriteLine("Usage: Packer SOURCES ARTIFACTS, or Packer --seal MAC_PROGRAM");
            return 2;
        }
        try
        {
            if (sources == "--seal")
            {
                MacSeal.Close(artifacts);
                return 0;
            }
            var clock = Stopwatch.StartNew();
            // Two builds at the same time would write the same files.
            using FileStream turn = WaitForLock(Path.Combine(artifacts, "content.lock"));
            int made = new Content(sources, artifacts).Build();
            if (made > 0) Console.WriteLine($"Content: {made} made in {clock.Elapsed.TotalSeconds:0.0} s");
            return 0;
        }
        catch (Exception e)
        {
            foreach (string fault in GetErrors(e).Select(Format).Distinct())
                Console.Error.WriteLine(fault);
            return 1;
        }
    }

    static IReadOnlyCollection<Exception> GetErrors(Exception e) => e is AggregateException many ? many.InnerExceptions : [e];

    /// <summary>A quiet build shows only what begins like an error; of a crash it would tell no more than that there was one.</summary>
    static string Format(Exception error) => error switch
    {
        ContentError => error.Message,
        IOException => "error CONTENT: " + error.Message,
        _ => $"error CONTENT: {error.GetBaseException()}",
    };

    static FileStream WaitForLock(string file)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        while (true)
        {
            try { return new FileStream(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None); }
            catch (IOException) when (File.Exists(file)) { Thread.Sleep(100); }
        }
    }
}

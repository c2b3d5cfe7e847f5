using System.Diagnostics;

namespace Velmira.Packer;

public static class Program
{
    public static int Main(string[] args)
    {
        if (args is not [var sources, var artifacts])
        {
            Console.Error.WriteLine("Usage: Packer SOURCES ARTIFACTS");
            return 2;
        }
        try
        {
            var clock = Stopwatch.StartNew();
            // Two builds at the same time would write the same files.
            using FileStream turn = TakeTurn(Path.Combine(artifacts, "content.lock"));
            int made = new Content(sources, artifacts).Build();
            if (made > 0) Console.WriteLine($"Content: {made} made in {clock.Elapsed.TotalSeconds:0.0} s");
            return 0;
        }
        catch (Exception e) when (Faults(e).All(f => f is ContentError or IOException))
        {
            foreach (string fault in Faults(e).Select(f => f is ContentError ? f.Message : "error CONTENT: " + f.Message).Distinct())
                Console.Error.WriteLine(fault);
            return 1;
        }
    }

    static IReadOnlyCollection<Exception> Faults(Exception e) => e is AggregateException many ? many.InnerExceptions : [e];

    static FileStream TakeTurn(string file)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        while (true)
        {
            try { return new FileStream(file, FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None); }
            catch (IOException) when (File.Exists(file)) { Thread.Sleep(100); }
        }
    }
}

using System.Diagnostics;

namespace Velmira.Packer;

public static class Program
{
    public static int Main(string[] args)
    {
        try
        {
            return Run(args);
        }
        catch (Exception e)
        {
            foreach (string error in GetErrors(e).Select(Format).Distinct())
                Console.Error.WriteLine(error);
            return 1;
        }
    }

    /// <summary>Runs the command. Returns the exit code.</summary>
    static int Run(string[] args)
    {
        switch (args)
        {
            case ["--seal", var macProgram]:
                MacCodeSigner.Sign(macProgram);
                return 0;

            case ["preview"]:
                new Preview("content", "artifacts").DrawOverviews();
                return 0;

            case ["preview", var costume]:
                new Preview("content", "artifacts").DrawCostume(costume);
                return 0;

            case [var sources, var artifacts]:
                BuildContent(sources, artifacts);
                return 0;

            default:
                Console.Error.WriteLine("Usage:\n  Packer SOURCES ARTIFACTS\n  Packer preview [COSTUME]\n  Packer --seal MAC_PROGRAM");
                return 2;
        }
    }

    static void BuildContent(string sources, string artifacts)
    {
        var clock = Stopwatch.StartNew();

        // Wait for other builds to finish, because they write the same files.
        using FileStream buildLock = WaitForLock(Path.Combine(artifacts, "content.lock"));

        int jobsRun = new Content(sources, artifacts).Build();
        if (jobsRun > 0) Console.WriteLine($"Content: ran {jobsRun} jobs in {clock.Elapsed.TotalSeconds:0.0} s");
    }

    static IReadOnlyCollection<Exception> GetErrors(Exception e) => e is AggregateException aggregate ? aggregate.InnerExceptions : [e];

    /// <summary>Formats an exception as a build error. MSBuild's quiet mode shows nothing else.</summary>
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

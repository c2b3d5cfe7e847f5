using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;

namespace Velmira.Packer;

/// <summary>Runs jobs in parallel, skips those whose result is still good, and clears away what no job makes any more.</summary>
public sealed class Workshop(string output)
{
    // The sources of all code that draws lie in the program, so that pictures are made again exactly when their making changes.
    static readonly byte[] code = DrawingCode();

    readonly Shelf shelf = new();
    readonly string record = Path.Combine(output, ".made");
    readonly ConcurrentDictionary<string, string> now = new();
    readonly ConcurrentDictionary<string, byte[]> hashes = new();
    readonly Dictionary<string, string> before = ReadRecord(Path.Combine(output, ".made"));

    public int Made { get; private set; }

    /// <summary>The full paths of all that was made, or was still good.</summary>
    public IEnumerable<string> Results => now.Keys.Select(o => Path.Combine(output, o));

    public void Run(IEnumerable<Job> jobs)
    {
        var due = new ConcurrentBag<(Job Job, string Key)>();
        Parallel.ForEach(jobs, job =>
        {
            string key = KeyOf(job);
            if (job.Outputs.All(o => before.GetValueOrDefault(o) == key && File.Exists(Path.Combine(output, o)))) Note(job, key);
            else due.Add((job, key));
        });
        try
        {
            Parallel.ForEach(due, item =>
            {
                string[] files = [.. item.Job.Outputs.Select(o => Path.Combine(output, o))];
                foreach (string file in files) Directory.CreateDirectory(Path.GetDirectoryName(file)!);
                if (item.Job.Recipe == "copy" || !shelf.Fetch(item.Key, files))
                {
                    Make(item.Job, files);
                    if (item.Job.Recipe != "copy") shelf.Keep(item.Key, files);
                }
                Note(item.Job, item.Key);
            });
        }
        catch (AggregateException e)
        {
            Save();
            throw e.Flatten();
        }
        Made += due.Count;
    }

    public void Finish()
    {
        foreach (string old in before.Keys.Where(o => !now.ContainsKey(o))) File.Delete(Path.Combine(output, old));
        if (Made > 0 || before.Count != now.Count) Save();
    }

    static void Make(Job job, string[] files)
    {
        try { job.Make(files); }
        // Sprites are drawn side by side: what went wrong names its own file.
        catch (Exception e) when (e is not (ContentError or AggregateException { InnerExceptions: [ContentError, ..] }))
        {
            throw new ContentError(job.Inputs[0], e.Message);
        }
    }

    void Note(Job job, string key)
    {
        foreach (string o in job.Outputs)
            if (!now.TryAdd(o, key)) throw new ContentError(job.Inputs[0], $"{o} is made twice");
    }

    string KeyOf(Job job)
    {
        using var sum = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        sum.AppendData(Encoding.UTF8.GetBytes($"{job.Recipe}\n{string.Join('\n', job.Outputs)}"));
        if (job.Recipe != "copy") sum.AppendData(code);
        foreach (string input in job.Inputs)
        {
            sum.AppendData(Encoding.UTF8.GetBytes(Path.GetFileName(input)));
            sum.AppendData(hashes.GetOrAdd(input, i => SHA256.HashData(File.ReadAllBytes(i))));
        }
        return Convert.ToHexString(sum.GetHashAndReset());
    }

    static byte[] DrawingCode()
    {
        using var sum = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (string file in typeof(Workshop).Assembly.GetManifestResourceNames().Order(StringComparer.Ordinal))
        {
            using Stream source = typeof(Workshop).Assembly.GetManifestResourceStream(file)!;
            sum.AppendData(SHA256.HashData(source));
        }
        return sum.GetHashAndReset();
    }

    void Save()
    {
        Directory.CreateDirectory(output);
        File.WriteAllLines(record + ".new", now.OrderBy(p => p.Key, StringComparer.Ordinal).Select(p => $"{p.Value} {p.Key}"));
        File.Move(record + ".new", record, overwrite: true);
    }

    static Dictionary<string, string> ReadRecord(string file) =>
        File.Exists(file) ? File.ReadAllLines(file).ToDictionary(l => l[65..], l => l[..64]) : [];
}

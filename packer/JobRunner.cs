using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;

namespace Velmira.Packer;

/// <summary>Runs jobs in parallel, skips those whose result is still good, and clears away what no job makes any more.</summary>
public sealed class JobRunner(string output)
{
    // The sources of all code that draws lie in the program, so that pictures are made again exactly when their making changes.
    static readonly byte[] drawingCodeHash = HashDrawingCode();

    readonly Shelf cache = new();
    readonly string recordFile = Path.Combine(output, ".made");
    readonly ConcurrentDictionary<string, string> outputKeys = new();
    readonly ConcurrentDictionary<string, byte[]> inputHashes = new();
    readonly Dictionary<string, string> previousKeys = ReadRecord(Path.Combine(output, ".made"));

    public int JobsRun { get; private set; }

    /// <summary>The full paths of all that was made, or was still good.</summary>
    public IEnumerable<string> OutputFiles => outputKeys.Keys.Select(o => Path.Combine(output, o));

    public void Run(IEnumerable<Job> jobs)
    {
        var dueJobs = new ConcurrentBag<(Job Job, string Key)>();
        Parallel.ForEach(jobs, job =>
        {
            string key = ComputeKey(job);
            if (job.Outputs.All(o => previousKeys.GetValueOrDefault(o) == key && File.Exists(Path.Combine(output, o)))) AddOutputs(job, key);
            else dueJobs.Add((job, key));
        });
        try
        {
            Parallel.ForEach(dueJobs, item =>
            {
                string[] files = [.. item.Job.Outputs.Select(o => Path.Combine(output, o))];
                foreach (string file in files) Directory.CreateDirectory(Path.GetDirectoryName(file)!);
                if (item.Job.Recipe == "copy" || !cache.TryRestore(item.Key, files))
                {
                    RunJob(item.Job, files);
                    if (item.Job.Recipe != "copy") cache.Keep(item.Key, files);
                }
                AddOutputs(item.Job, item.Key);
            });
        }
        catch (AggregateException e)
        {
            Save();
            throw e.Flatten();
        }
        JobsRun += dueJobs.Count;
    }

    public void Finish()
    {
        foreach (string old in previousKeys.Keys.Where(o => !outputKeys.ContainsKey(o))) File.Delete(Path.Combine(output, old));
        if (JobsRun > 0 || previousKeys.Count != outputKeys.Count) Save();
    }

    static void RunJob(Job job, string[] files)
    {
        try { job.Run(files); }
        // Sprites are drawn side by side: what went wrong names its own file.
        catch (Exception e) when (e is not (ContentError or AggregateException { InnerExceptions: [ContentError, ..] }))
        {
            throw new ContentError(job.Inputs[0], e.Message);
        }
    }

    void AddOutputs(Job job, string key)
    {
        foreach (string o in job.Outputs)
            if (!outputKeys.TryAdd(o, key)) throw new ContentError(job.Inputs[0], $"{o} is made twice");
    }

    string ComputeKey(Job job)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        hash.AppendData(Encoding.UTF8.GetBytes($"{job.Recipe}\n{string.Join('\n', job.Outputs)}"));
        if (job.Recipe != "copy") hash.AppendData(drawingCodeHash);
        foreach (string input in job.Inputs)
        {
            hash.AppendData(Encoding.UTF8.GetBytes(Path.GetFileName(input)));
            hash.AppendData(inputHashes.GetOrAdd(input, i => SHA256.HashData(File.ReadAllBytes(i))));
        }
        return Convert.ToHexString(hash.GetHashAndReset());
    }

    static byte[] HashDrawingCode()
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (string file in typeof(JobRunner).Assembly.GetManifestResourceNames().Order(StringComparer.Ordinal))
        {
            using Stream source = typeof(JobRunner).Assembly.GetManifestResourceStream(file)!;
            hash.AppendData(SHA256.HashData(source));
        }
        return hash.GetHashAndReset();
    }

    void Save()
    {
        Directory.CreateDirectory(output);
        File.WriteAllLines(recordFile + ".new", outputKeys.OrderBy(p => p.Key, StringComparer.Ordinal).Select(p => $"{p.Value} {p.Key}"));
        File.Move(recordFile + ".new", recordFile, overwrite: true);
    }

    static Dictionary<string, string> ReadRecord(string file) =>
        File.Exists(file) ? File.ReadAllLines(file).ToDictionary(l => l[65..], l => l[..64]) : [];
}

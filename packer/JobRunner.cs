using System.Collections.Concurrent;
using System.Reflection;
using System.Security.Cryptography;
using System.Text;

namespace Velmira.Packer;

/// <summary>
/// Runs jobs in parallel. Skips jobs whose outputs are up to date, and deletes files that no job creates any more.
/// </summary>
public sealed class JobRunner(string output)
{
    const string ManifestFileName = ".made";

    /// <summary>Length of a key, which is a SHA-256 hash in hexadecimal.</summary>
    const int KeyLength = 64;

    // Hash of the drawing code, which is embedded as a resource. If the code changes, all images are rendered again.
    static readonly byte[] DrawingCodeHash = HashDrawingCode();

    readonly OutputCache cache = new();
    readonly string manifestFile = Path.Combine(output, ManifestFileName);
    readonly ConcurrentDictionary<string, string> outputKeys = new();
    readonly ConcurrentDictionary<string, byte[]> inputHashes = new();
    readonly Dictionary<string, string> previousKeys = ReadManifest(Path.Combine(output, ManifestFileName));

    public int JobsRun { get; private set; }

    /// <summary>Full paths of all outputs, including those that were up to date.</summary>
    public IEnumerable<string> OutputFiles => outputKeys.Keys.Select(o => Path.Combine(output, o));

    public void Run(IEnumerable<Job> jobs)
    {
        ConcurrentBag<(Job Job, string Key)> dueJobs = FindDueJobs(jobs);

        try
        {
            Parallel.ForEach(dueJobs, due =>
            {
                CreateOutputs(due.Job, due.Key);
                AddOutputs(due.Job, due.Key);
            });
        }
        catch (AggregateException e)
        {
            // After an error, Finish isn't called. Save the completed jobs here, so that the next build skips them.
            Save();
            throw e.Flatten();
        }

        JobsRun += dueJobs.Count;
    }

    /// <summary>Returns the jobs whose outputs must be created. Records the outputs of all other jobs.</summary>
    ConcurrentBag<(Job Job, string Key)> FindDueJobs(IEnumerable<Job> jobs)
    {
        var dueJobs = new ConcurrentBag<(Job Job, string Key)>();
        Parallel.ForEach(jobs, job =>
        {
            string key = ComputeKey(job);
            if (job.Outputs.All(o => IsUpToDate(o, key))) AddOutputs(job, key);
            else dueJobs.Add((job, key));
        });

        return dueJobs;
    }

    bool IsUpToDate(string outputFile, string key) =>
        previousKeys.GetValueOrDefault(outputFile) == key && File.Exists(Path.Combine(output, outputFile));

    /// <summary>Deletes files that no job creates any more, and saves the keys for the next build.</summary>
    public void Finish()
    {
        IEnumerable<string> oldFiles = previousKeys.Keys.Where(o => !outputKeys.ContainsKey(o)).Select(o => Path.Combine(output, o));
        // File.Delete throws if the file's folder doesn't exist.
        foreach (string file in oldFiles.Where(File.Exists)) File.Delete(file);

        bool hasChanged = JobsRun > 0 || previousKeys.Count != outputKeys.Count;
        if (hasChanged) Save();
    }

    /// <summary>Restores the outputs from the cache, or runs the job.</summary>
    void CreateOutputs(Job job, string key)
    {
        string[] files = [.. job.Outputs.Select(o => Path.Combine(output, o))];
        foreach (string file in files) Directory.CreateDirectory(Path.GetDirectoryName(file)!);

        if (job.IsCopy)
        {
            RunJob(job, files);
        }
        else if (!cache.TryRestore(key, files))
        {
            RunJob(job, files);
            cache.Add(key, files);
        }
    }

    static void RunJob(Job job, string[] files)
    {
        try { job.Run(files); }
        // A ContentError already names the right file, such as the invalid sprite in an atlas.
        catch (Exception e) when (e is not (ContentError or AggregateException { InnerExceptions: [ContentError, ..] }))
        {
            throw new ContentError(job.Inputs[0], e.Message);
        }
    }

    /// <summary>Records the outputs of a job, so that <see cref="Finish"/> doesn't delete them.</summary>
    void AddOutputs(Job job, string key)
    {
        foreach (string file in job.Outputs)
            if (!outputKeys.TryAdd(file, key)) throw new ContentError(job.Inputs[0], $"two jobs create {file}");
    }

    /// <summary>Returns a hash of everything that affects the outputs.</summary>
    string ComputeKey(Job job)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        hash.AppendData(Encoding.UTF8.GetBytes($"{job.Parameters}\n{string.Join('\n', job.Outputs)}"));
        if (!job.IsCopy) hash.AppendData(DrawingCodeHash);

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

        Assembly packer = typeof(JobRunner).Assembly;
        IEnumerable<string> embeddedSourceFiles = packer.GetManifestResourceNames().Order(StringComparer.Ordinal);
        foreach (string file in embeddedSourceFiles)
        {
            using Stream source = packer.GetManifestResourceStream(file)!;
            hash.AppendData(SHA256.HashData(source));
        }

        return hash.GetHashAndReset();
    }

    void Save()
    {
        Directory.CreateDirectory(output);
        ReplaceFile(manifestFile, outputKeys.OrderBy(p => p.Key, StringComparer.Ordinal).Select(p => $"{p.Value} {p.Key}"));
    }

    /// <summary>Writes a file in one step, so that others never read an incomplete one.</summary>
    internal static void ReplaceFile(string file, IEnumerable<string> lines)
    {
        string newFile = file + ".new";
        File.WriteAllLines(newFile, lines);
        File.Move(newFile, file, overwrite: true);
    }

    /// <summary>Returns the key of each output. Each line contains the key, a space and the path.</summary>
    static Dictionary<string, string> ReadManifest(string file) =>
        File.Exists(file) ? File.ReadAllLines(file).ToDictionary(l => l[(KeyLength + 1)..], l => l[..KeyLength]) : [];
}

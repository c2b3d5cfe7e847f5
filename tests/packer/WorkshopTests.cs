using Velmira.Packer;

namespace Velmira.Tests;

public sealed class WorkshopTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("velmira-packer-").FullName;

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Fact]
    public void Only_what_changed_is_made_again_and_what_lost_its_source_goes()
    {
        string one = Source("one.txt", "1"), two = Source("two.txt", "2");
        Assert.Equal(2, Run(one, two));
        Assert.Equal(0, Run(one, two));

        File.WriteAllText(two, "changed");
        Assert.Equal(1, Run(one, two));
        Assert.Equal("changed", File.ReadAllText(Path.Combine(folder, "out/two.txt")));

        Assert.Equal(0, Run(two));
        Assert.False(File.Exists(Path.Combine(folder, "out/one.txt")));

        File.Delete(Path.Combine(folder, "out/two.txt"));
        Assert.Equal(1, Run(two));
    }

    [Fact]
    public void A_broken_picture_is_named_with_its_line()
    {
        string file = Source("broken.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"8\" height=\"8\">\n<rect</svg>");
        var fault = Assert.Throws<ContentError>(() => Drawing.Of(file));
        Assert.StartsWith($"{file}(2): error", fault.Message);
    }

    string Source(string name, string text)
    {
        string file = Path.Combine(folder, name);
        File.WriteAllText(file, text);
        return file;
    }

    int Run(params string[] files)
    {
        var workshop = new Workshop(Path.Combine(folder, "out"));
        workshop.Run(files.Select(f => Job.Copy(f, Path.GetFileName(f))));
        workshop.Finish();
        return workshop.Made;
    }
}

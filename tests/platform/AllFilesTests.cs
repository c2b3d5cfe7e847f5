namespace Velmira.Tests;

public class AllFilesTests
{
    /// <summary>Scenes and folders of templates whose code is still being written.</summary>
    static readonly string[] unfinished =
    [
        "Tower",
    ];

    [Fact]
    public void Every_scene_and_template_names_only_what_there_is()
    {
        var problems = TestHost.CheckFiles();
        problems.RemoveAll(problem => unfinished.Any(start => problem.StartsWith(start, StringComparison.Ordinal)));
        Assert.True(problems.Count == 0, string.Join('\n', problems));
    }
}

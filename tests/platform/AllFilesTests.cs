namespace Velmira.Tests;

public class AllFilesTests
{
    [Fact]
    public void Every_scene_and_template_names_only_what_there_is()
    {
        var problems = TestHost.CheckFiles();
        Assert.True(problems.Count == 0, string.Join('\n', problems));
    }
}

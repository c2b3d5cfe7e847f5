using System.Xml.Linq;

namespace Velmira.Tests;

public class AllFilesTests
{
    [Fact]
    public void Every_scene_and_template_names_only_what_there_is() => NoFaults.In(TestHost.CheckFiles());

    /// <summary>Pasted by mistake, it would lie over the whole screen and take minutes to delete.</summary>
    [Fact]
    public void No_field_takes_a_whole_page()
    {
        string[] files = [.. ((string[])["Scenes", "Resources"]).SelectMany(
            static folder => Directory.GetFiles(Path.Combine(ContentFolder.Root, folder), "*.xml", SearchOption.AllDirectories))];
        // What is used from a template has that one's limit.
        NoFaults.In(files.Where(static file => XDocument.Load(file).Descendants("TextInput").Any(
            static field => field.Parent!.Name != "Use" && field.Attribute("Limit") == null)));
    }
}

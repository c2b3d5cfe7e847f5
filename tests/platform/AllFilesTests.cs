using System.Xml;
using System.Xml.Linq;

namespace Velmira.Tests;

public class AllFilesTests
{
    const int SmallestText = 14;

    [Fact]
    public void Every_scene_and_template_names_only_what_there_is() => NoFaults.In(TestHost.CheckFiles());

    [Fact]
    public void No_text_is_too_small_to_be_read() => NoFaults.In(
        from file in Files()
        from label in XDocument.Load(file, LoadOptions.SetLineInfo).Descendants("Label")
        where (int?)label.Attribute("FontSize") < SmallestText
        select $"{Path.GetRelativePath(ContentFolder.Root, file)}({((IXmlLineInfo)label).LineNumber}): this text has less than {SmallestText} units.");

    /// <summary>Without a limit, a page pasted by mistake would cover the whole screen and take minutes to delete.</summary>
    [Fact]
    public void No_field_takes_a_whole_page() =>
        // Fields that come from a template have the limit of the template.
        NoFaults.In(Files().Where(static file => XDocument.Load(file).Descendants("TextInput").Any(
            static field => field.Parent!.Name != "Use" && field.Attribute("Limit") == null)));

    static IEnumerable<string> Files() => ((string[])["Scenes", "Resources"]).SelectMany(
        static folder => Directory.GetFiles(Path.Combine(ContentFolder.Root, folder), "*.xml", SearchOption.AllDirectories));
}

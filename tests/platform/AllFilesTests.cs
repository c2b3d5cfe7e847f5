using System.Xml;
using System.Xml.Linq;

namespace Velmira.Tests;

public class AllFilesTests
{
    const int MinFontSize = 14;

    [Fact]
    public void Scenes_and_templates_have_no_broken_references() => NoErrors.In(TestHost.CheckFiles());

    [Fact]
    public void No_text_is_too_small_to_read() => NoErrors.In(
        from file in GetFiles()
        from label in XDocument.Load(file, LoadOptions.SetLineInfo).Descendants("Label")
        where (int?)label.Attribute("FontSize") < MinFontSize
        select $"{Path.GetRelativePath(ContentFolder.Root, file)}({((IXmlLineInfo)label).LineNumber}): FontSize must be at least {MinFontSize}.");

    /// <summary>Without a limit, long text pasted by mistake would cover the screen and be hard to delete.</summary>
    [Fact]
    public void Every_text_field_has_a_limit() =>
        // Fields inside <Use> inherit the limit from their template.
        NoErrors.In(GetFiles().Where(static file => XDocument.Load(file).Descendants("TextInput").Any(
            static field => field.Parent!.Name != "Use" && field.Attribute("Limit") == null)));

    static IEnumerable<string> GetFiles() => ((string[])["Scenes", "Resources"]).SelectMany(
        static folder => Directory.GetFiles(Path.Combine(ContentFolder.Root, folder), "*.xml", SearchOption.AllDirectories));
}

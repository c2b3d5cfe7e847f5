using System.Xml;
using System.Xml.Linq;

namespace Velmira.Tests;

public class AllFilesTests
{
    [Fact]
    public void Scenes_and_templates_have_no_broken_references() => NoErrors.In(TestHost.CheckFiles());

    [Fact]
    public void No_text_is_too_small_to_read()
    {
        const int MinFontSize = 14;
        var tooSmall = FindElements("Label").Where(static label => (int?)label.Attribute("FontSize") < MinFontSize);
        NoErrors.In(tooSmall.Select(static label => $"{GetFileAndLine(label)}: FontSize must be at least {MinFontSize}."));
    }

    /// <summary>Without a limit, long text pasted by mistake would cover the screen and be hard to delete.</summary>
    [Fact]
    public void Every_text_field_has_a_limit()
    {
        // Fields inside <Use> inherit the limit from their template.
        var unlimited = FindElements("TextInput").Where(
            static field => field.Parent!.Name != "Use" && field.Attribute("Limit") == null);
        NoErrors.In(unlimited.Select(static field => $"{GetFileAndLine(field)}: TextInput needs a Limit."));
    }

    /// <summary>Finds all elements with this name in the game's scenes and templates.</summary>
    static IEnumerable<XElement> FindElements(string name) =>
        from folder in (string[])["Scenes", "Resources"]
        from file in Directory.GetFiles(Path.Combine(ContentFolder.Root, folder), "*.xml", SearchOption.AllDirectories)
        from element in XDocument.Load(file, LoadOptions.SetBaseUri | LoadOptions.SetLineInfo).Descendants(name)
        select element;

    static string GetFileAndLine(XElement element)
    {
        string file = new Uri(element.BaseUri).LocalPath;
        return $"{Path.GetRelativePath(ContentFolder.Root, file)}({((IXmlLineInfo)element).LineNumber})";
    }
}

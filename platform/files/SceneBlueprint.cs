using System.Xml;
using System.Xml.Linq;

namespace Platform;

/// <summary>A parsed scene file or template. Its objects can be built any number of times.</summary>
sealed class SceneBlueprint(string name)
{
    internal string Name => name;

    internal List<ObjectBlueprint> Roots { get; } = [];

    /// <summary>Errors in the file, such as "Guide.xml(12): Use needs a Template."</summary>
    internal List<string> Problems { get; } = [];

    internal void AddProblem(int line, string text) => Problems.Add($"{name}({line}): {text}");

    internal static SceneBlueprint Read(string name, byte[] file)
    {
        var blueprint = new SceneBlueprint(name);
        try
        {
            using var stream = new MemoryStream(file);
            var root = XDocument.Load(stream, LoadOptions.SetLineInfo).Root!;
            new SceneFileReader(blueprint).Read(root);
        }
        catch (XmlException e)
        {
            blueprint.AddProblem(e.LineNumber, e.Message);
        }

        return blueprint;
    }
}

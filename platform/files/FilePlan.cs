using System.Xml;
using System.Xml.Linq;

namespace Platform;

/// <summary>A scene file or template, read once and built as often as it is needed.</summary>
sealed class FilePlan(string name)
{
    internal string Name => name;

    internal List<ObjectPlan> Roots { get; } = [];

    /// <summary>What the file has wrong, as "Guide.xml(12): ...".</summary>
    internal List<string> Problems { get; } = [];

    internal void AddProblem(int line, string text) => Problems.Add($"{name}({line}): {text}");

    internal static FilePlan Read(string name, byte[] file)
    {
        var plan = new FilePlan(name);
        try
        {
            using var stream = new MemoryStream(file);
            var root = XDocument.Load(stream, LoadOptions.SetLineInfo).Root!;
            new PlanReader(plan).Read(root);
        }
        catch (XmlException e)
        {
            plan.AddProblem(e.LineNumber, e.Message);
        }
        return plan;
    }
}

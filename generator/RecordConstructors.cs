using System.Linq;
using Microsoft.CodeAnalysis;
using Microsoft.CodeAnalysis.CSharp.Syntax;

namespace Velmira.Generator;

/// <summary>
/// Generates two constructors for every record that isn't a request: an empty one, and one with a parameter for each of
/// the record's own fields. Rows of master data also get the property <c>IsInUse</c>.
/// </summary>
[Generator]
public class RecordConstructors : IIncrementalGenerator
{
    public void Initialize(IncrementalGeneratorInitializationContext context)
    {
        var constructors = context.SyntaxProvider.CreateSyntaxProvider(
                (node, _) => node is ClassDeclarationSyntax { BaseList: not null },
                (c, _) => c.SemanticModel.GetDeclaredSymbol(c.Node) is INamedTypeSymbol type ? GenerateConstructors(type) : null)
            .Where(text => text != null).Collect();

        context.RegisterSourceOutput(constructors, (output, texts) =>
        {
            if (!texts.IsEmpty) output.AddSource("Constructors.g.cs", Head + string.Join("\n", texts));
        });
    }

    // Disable the warning about uninitialized fields. The empty constructor leaves strings and lists null on purpose,
    // because null means that the field is missing from the JSON.
    const string Head = "#nullable enable\n#pragma warning disable CS8618\n";

    const string IsInUse = """

                /// <summary>Whether the row is valid. The game and the server ignore all others.</summary>
                [System.Text.Json.Serialization.JsonIgnore]
                public bool IsInUse => data_type == net.DataType.InUse;
        """;

    /// <summary>Returns the source code of a record's constructors, or null if the class needs none.</summary>
    static string? GenerateConstructors(INamedTypeSymbol type)
    {
        var fields = Records.GetOwnFields(type);
        bool isRequest = type.Name == "RequestBaseAnonymous" || Records.DerivesFrom(type, "vosk.RequestBaseAnonymous");
        if (fields.Length == 0 || isRequest || !Records.DerivesFrom(type, "vosk.Record")) return null;

        string isInUseProperty = fields.Any(f => f.Name == "data_type") ? IsInUse : "";
        return $$"""
            namespace {{type.ContainingNamespace}}
            {
                partial class {{type.Name}}
                {
                    public {{type.Name}}() { }

                    public {{type.Name}}({{string.Join(", ", fields.Select(Records.GetParameter))}})
                    {
                        {{string.Join(" ", fields.Select(f => $"this.{f.Name} = {f.Name};"))}}
                    }
            {{isInUseProperty}}
                }
            }
            """;
    }
}

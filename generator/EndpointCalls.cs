using System.Linq;
using Microsoft.CodeAnalysis;

namespace Velmira.Generator;

/// <summary>
/// Generates methods in <c>net.WebAPI</c> for every request record with an endpoint. One overload has a parameter for
/// each of the record's own fields, the other takes the whole record.
/// </summary>
[Generator]
public class EndpointCalls : IIncrementalGenerator
{
    public void Initialize(IncrementalGeneratorInitializationContext context)
    {
        var methods = context.CompilationProvider.Select((compilation, _) => GenerateAllMethods(compilation));

        context.RegisterSourceOutput(methods, (output, text) =>
        {
            if (text != "") output.AddSource("WebAPI.g.cs", $$"""
                #nullable enable
                namespace net;

                partial class WebAPI
                {
                {{text}}
                }
                """);
        });
    }

    /// <summary>Returns "" if the project doesn't contain the <c>WebAPI</c> class.</summary>
    static string GenerateAllMethods(Compilation compilation)
    {
        bool hasWebApi = compilation.Assembly.GetTypeByMetadataName("net.WebAPI") != null;
        // The records are in another project, in the same assembly as the attribute.
        var recordAssembly = compilation.GetTypeByMetadataName("vosk.EndpointAttribute")?.ContainingAssembly;
        if (!hasWebApi || recordAssembly == null) return "";

        var recordNamespace = recordAssembly.GlobalNamespace.GetNamespaceMembers().FirstOrDefault(space => space.Name == "net");
        return recordNamespace == null ? "" : string.Join("\n", recordNamespace.GetTypeMembers().Select(GenerateMethods));
    }

    /// <summary>Returns the source code of a request's methods, or "" if the record has no endpoint.</summary>
    static string GenerateMethods(INamedTypeSymbol request)
    {
        var endpoint = request.GetAttributes().FirstOrDefault(a => a.AttributeClass?.Name == "EndpointAttribute");
        if (endpoint == null) return "";

        string name = request.Name.Substring("Request".Length);
        string path = (string)endpoint.ConstructorArguments[0].Value!;
        var fields = Records.GetOwnFields(request);
        string parameters = string.Join(", ", fields.Select(Records.GetParameter));
        string arguments = string.Join(", ", fields.Select(f => f.Name));
        string initializers = string.Join(", ", fields.Select(f => $"{f.Name} = {f.Name}"));
        string separator = fields.Length > 0 ? ", " : "";

        return $$"""
                public static System.IObservable<Response{{name}}> {{name}}AsOnceObservable({{parameters}}) =>
                    Open<Request{{name}}, Response{{name}}>("{{path}}", new() { {{initializers}} });

                public static void {{name}}(onComplete<Response{{name}}>? callback{{separator}}{{parameters}}) =>
                    Call(callback, () => {{name}}AsOnceObservable({{arguments}}));

                public static void {{name}}(onComplete<Response{{name}}>? callback, Request{{name}} request) =>
                    Call(callback, () => Open<Request{{name}}, Response{{name}}>("{{path}}", request));

            """;
    }
}

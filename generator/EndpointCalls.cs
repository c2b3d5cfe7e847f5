using System.Collections.Generic;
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
        var calls = context.CompilationProvider.Select((compilation, _) =>
        {
            var requests = compilation.GetTypeByMetadataName("vosk.EndpointAttribute")?.ContainingAssembly
                .GlobalNamespace.GetNamespaceMembers().FirstOrDefault(space => space.Name == "net")?.GetTypeMembers();
            return compilation.Assembly.GetTypeByMetadataName("net.WebAPI") == null || requests == null
                ? "" : string.Join("\n", requests.Value.Select(Write));
        });
        context.RegisterSourceOutput(calls, (output, text) =>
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

    static string Write(INamedTypeSymbol request)
    {
        var endpoint = request.GetAttributes().FirstOrDefault(a => a.AttributeClass?.Name == "EndpointAttribute");
        if (endpoint == null) return "";
        string name = request.Name.Substring("Request".Length), path = (string)endpoint.ConstructorArguments[0].Value!;
        var fields = Records.GetOwnFields(request);
        var parameters = fields.Select(Records.GetParameter).ToList();
        return $$"""
                public static System.IObservable<Response{{name}}> {{name}}AsOnceObservable({{string.Join(", ", parameters)}}) =>
                    Open<Request{{name}}, Response{{name}}>("{{path}}", new() { {{string.Join(", ", fields.Select(f => $"{f.Name} = {f.Name}"))}} });

                public static void {{name}}({{string.Join(", ", new List<string> { $"onComplete<Response{name}>? callback" }.Concat(parameters))}}) =>
                    Call(callback, () => {{name}}AsOnceObservable({{string.Join(", ", fields.Select(f => f.Name))}}));

                public static void {{name}}(onComplete<Response{{name}}>? callback, Request{{name}} request) =>
                    Call(callback, () => Open<Request{{name}}, Response{{name}}>("{{path}}", request));

            """;
    }
}

using System.Linq;
using Microsoft.CodeAnalysis;

namespace Velmira.Generator;

static class Records
{
    static readonly SymbolDisplayFormat TypeName = SymbolDisplayFormat.FullyQualifiedFormat
        .AddMiscellaneousOptions(SymbolDisplayMiscellaneousOptions.IncludeNullableReferenceTypeModifier);

    /// <summary>Returns a record's fields in declaration order, excluding inherited ones.</summary>
    public static IFieldSymbol[] GetOwnFields(ITypeSymbol record) => record.GetMembers().OfType<IFieldSymbol>()
        .Where(field => field is { IsStatic: false, DeclaredAccessibility: Accessibility.Public }).ToArray();

    public static string GetParameter(IFieldSymbol field) => $"{field.Type.ToDisplayString(TypeName)} {field.Name}";

    public static bool DerivesFrom(ITypeSymbol type, string baseClass)
    {
        for (var t = type.BaseType; t != null; t = t.BaseType)
            if (t.ToDisplayString() == baseClass) return true;
        return false;
    }
}

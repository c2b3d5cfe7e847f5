using System.Reflection;
using Xunit.Sdk;

namespace Velmira.Tests;

/// <summary>
/// A test that needs a problem which only Linux can simulate, such as a bad sector, a full disk or a missing display.
/// </summary>
sealed class LinuxFactAttribute : FactAttribute
{
    public static string? SkipReason => OperatingSystem.IsLinux() ? null : "Only Linux can make this trouble.";

    public override string? Skip => SkipReason;
}

/// <summary>Like <see cref="LinuxFactAttribute"/>, but for one row of a theory.</summary>
sealed class LinuxDataAttribute(params object?[] row) : DataAttribute
{
    public override string? Skip => LinuxFactAttribute.SkipReason;

    public override IEnumerable<object?[]> GetData(MethodInfo testMethod) => [row];
}

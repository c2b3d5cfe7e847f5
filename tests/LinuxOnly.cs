using System.Reflection;
using Xunit.Sdk;

namespace Velmira.Tests;

/// <summary>A test of a failure that can only be simulated on Linux, such as a bad sector or a full disk.</summary>
sealed class LinuxFactAttribute : FactAttribute
{
    public static string? SkipReason => OperatingSystem.IsLinux() ? null : "This failure can only be simulated on Linux.";

    public override string? Skip => SkipReason;
}

/// <summary>Like <see cref="InlineDataAttribute"/>, but skipped on Windows and macOS.</summary>
sealed class LinuxDataAttribute(params object?[] row) : DataAttribute
{
    public override string? Skip => LinuxFactAttribute.SkipReason;

    public override IEnumerable<object?[]> GetData(MethodInfo testMethod) => [row];
}

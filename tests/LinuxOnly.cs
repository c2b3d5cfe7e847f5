using System.Reflection;
using Xunit.Sdk;

namespace Velmira.Tests;

/// <summary>A test of trouble that only Linux can make: a bad sector, a full disk, a game that has no screen for its message.</summary>
sealed class LinuxFactAttribute : FactAttribute
{
    public static string? SkipReason => OperatingSystem.IsLinux() ? null : "Only Linux can make this trouble.";

    public override string? Skip => SkipReason;
}

/// <summary>The same for one row of a theory.</summary>
sealed class LinuxDataAttribute(params object?[] row) : DataAttribute
{
    public override string? Skip => LinuxFactAttribute.SkipReason;

    public override IEnumerable<object?[]> GetData(MethodInfo testMethod) => [row];
}

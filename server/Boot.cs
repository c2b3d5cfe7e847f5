using System.Reflection;
using net;

namespace Velmira.Server;

/// <summary>What a game asks before anyone has logged in: the versions of its content, and the tables.</summary>
static class Boot
{
    static readonly string Revision = typeof(Boot).Assembly.GetCustomAttribute<AssemblyInformationalVersionAttribute>()?.InformationalVersion ?? "";

    public static ResponseAccountBoot GetVersions(World world, RequestAccountBoot request) => new()
    {
        resVersion = world.Content.BundleVersion, masterVersion = world.Master.Version, serverRevision = Revision,
    };

    public static ResponseMasterGetList GetMasterData(World world, RequestMasterGetList request) => world.Master.List;
}

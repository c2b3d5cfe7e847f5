using System.Reflection;
using net;

namespace Velmira.Server;

/// <summary>Requests that the game sends before login: the content versions and the master data.</summary>
static class Boot
{
    static readonly string Revision = typeof(Boot).Assembly.GetCustomAttribute<AssemblyInformationalVersionAttribute>()?.InformationalVersion ?? "";

    public static ResponseAccountBoot GetVersions(World world, RequestAccountBoot request) => new()
    {
        resVersion = world.Content.BundleVersion, masterVersion = world.Master.Version, serverRevision = Revision,
    };

    public static ResponseMasterGetList GetMasterData(World world, RequestMasterGetList request) => world.Master.List;
}

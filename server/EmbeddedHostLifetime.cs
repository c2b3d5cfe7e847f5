using Microsoft.Extensions.Hosting;

namespace Velmira.Server;

/// <summary>The web host is a guest in the game's process: Ctrl+C and a request to end are not its to take.</summary>
sealed class EmbeddedHostLifetime : IHostLifetime
{
    public Task WaitForStartAsync(CancellationToken cancellation) => Task.CompletedTask;

    public Task StopAsync(CancellationToken cancellation) => Task.CompletedTask;
}

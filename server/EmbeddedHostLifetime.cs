using Microsoft.Extensions.Hosting;

namespace Velmira.Server;

/// <summary>
/// Keeps the web host from handling Ctrl+C and other shutdown signals. The program that started the server handles
/// them.
/// </summary>
sealed class EmbeddedHostLifetime : IHostLifetime
{
    public Task WaitForStartAsync(CancellationToken cancellation) => Task.CompletedTask;

    public Task StopAsync(CancellationToken cancellation) => Task.CompletedTask;
}

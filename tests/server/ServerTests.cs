namespace Velmira.Tests;

/// <summary>Tests of the server alone: a player for whom the theatre has opened talks to it.</summary>
public abstract class ServerTests : IDisposable
{
    private protected readonly TestServer server = new();
    private protected readonly TestClient client;

    protected ServerTests() => client = TestClient.Keeper(server);

    public void Dispose()
    {
        NoFaults.In(server.Faults);
        client.Dispose();
        server.Dispose();
        GC.SuppressFinalize(this);
    }
}

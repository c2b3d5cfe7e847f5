namespace Platform;

/// <summary>The shop that takes real money.</summary>
public interface IStore
{
    void Buy(string productId, Action<bool> done);
}

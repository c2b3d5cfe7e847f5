namespace Platform;

/// <summary>Something a routine can wait for.</summary>
public interface IWaitable
{
    bool Done { get; }
}

namespace Platform;

/// <summary>Something a routine can wait for.</summary>
public interface IPending
{
    bool Done { get; }
}

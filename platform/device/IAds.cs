namespace Platform;

/// <summary>Video ads.</summary>
public interface IAds
{
    bool IsReady { get; }

    void SetUp(string id, bool isTest);

    /// <summary>Calls back with 0 when it failed, 1 when it was skipped, 2 when it was seen to its end.</summary>
    void Show(Action<int> callback);
}

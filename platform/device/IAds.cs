namespace Platform;

public interface IAds
{
    bool IsReady { get; }

    void SetUp(string id, bool isTest);

    /// <summary>Plays a video ad. The callback gets one of the constants in <see cref="AdResult"/>.</summary>
    void Show(Action<int> callback);
}

namespace Platform;

/// <summary>There are no video ads on a desktop: a panel takes their time and place.</summary>
sealed class DesktopAds : IAds
{
    public bool IsReady { get; private set; }

    public void SetUp(string id, bool isTest) => IsReady = true;

    public void Show(Action<int> callback)
    {
        var panel = IsReady ? DevicePanels.Open("Device/Ad") : null;
        if (panel == null)
        {
            CallbackQueue.Post(() => callback(0));
            return;
        }
        panel.Get<AdPanel>().Finished = completed => CallbackQueue.Post(() => callback(completed ? 2 : 1));
    }
}

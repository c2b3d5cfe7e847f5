namespace Platform;

/// <summary>There are no video ads on desktops, so this shows an <see cref="AdPanel"/> instead.</summary>
sealed class DesktopAds : IAds
{
    public bool IsReady { get; private set; }

    public void SetUp(string id, bool isTest) => IsReady = true;

    public void Show(Action<int> callback)
    {
        var panel = IsReady ? DevicePanels.Open("Device/Ad") : null;
        if (panel == null)
        {
            CallbackQueue.Post(() => callback(AdResult.Failed));
            return;
        }

        panel.Get<AdPanel>().Finished = completed =>
            CallbackQueue.Post(() => callback(completed ? AdResult.Completed : AdResult.Skipped));
    }
}

namespace Platform;

/// <summary>There are no video ads on a desktop: a panel takes their time and place.</summary>
sealed class DesktopAds : IAds
{
    public bool Ready { get; private set; }

    public void SetUp(string id, bool test) => Ready = true;

    public void Show(Action<int> done)
    {
        var panel = Ready ? DevicePanels.Open("Device/Ad") : null;
        if (panel == null)
        {
            Answers.Post(() => done(0));
            return;
        }
        panel.Get<AdPanel>().Over = seen => Answers.Post(() => done(seen ? 2 : 1));
    }
}

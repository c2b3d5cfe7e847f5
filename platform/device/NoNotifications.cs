namespace Platform;

/// <summary>Does nothing, because the game doesn't show notifications on desktops.</summary>
sealed class NoNotifications : INotifications
{
    public void Set(int id, int seconds, string title, string text)
    {
    }

    public void Cancel(int id)
    {
    }

    public void Delete(int id)
    {
    }
}

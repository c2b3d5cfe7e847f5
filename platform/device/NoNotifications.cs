namespace Platform;

/// <summary>A desktop game shows no notices while it is not running.</summary>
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

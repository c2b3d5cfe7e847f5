namespace Platform;

/// <summary>Notices that the system shows while the game is not running.</summary>
public interface INotifications
{
    void Set(int id, int seconds, string title, string text);

    void Cancel(int id);

    void Delete(int id);
}

namespace Platform;

/// <summary>System notifications that appear while the game isn't running.</summary>
public interface INotifications
{
    void Set(int id, int seconds, string title, string text);

    void Cancel(int id);

    void Delete(int id);
}

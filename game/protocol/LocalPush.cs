namespace Velmira;

/// <summary>Schedules the system notification for full stamina.</summary>
public class LocalPush : Component
{
    const int primaryKey = 635241;

    static INotifications? javaObj;

    protected override void OnCreate()
    {
        javaObj = Device.Notifications;
        DeletelLocalPush();
    }

    /// <summary>Removes the notification, whether it's scheduled or already shown.</summary>
    public static void Clear()
    {
        CancelLocalPush();
        DeletelLocalPush();
    }

    public static void CallLocalPush(int sec, string title, string text) => javaObj?.Set(primaryKey, sec, title, text);

    public static void CancelLocalPush() => javaObj?.Cancel(primaryKey);

    public static void DeletelLocalPush() => javaObj?.Delete(primaryKey);
}

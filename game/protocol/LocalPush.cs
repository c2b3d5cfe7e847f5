namespace Velmira;

/// <summary>The one notice of the device that the game sets: stamina is full.</summary>
public class LocalPush : Component
{
    const int primaryKey = 635241;

    static INotifications? javaObj;

    protected override void OnCreate()
    {
        javaObj = Device.Notifications;
        DeletelLocalPush();
    }

    public static void CallLocalPush(int sec, string title, string text) => javaObj?.Set(primaryKey, sec, title, text);

    public static void CancelLocalPush() => javaObj?.Cancel(primaryKey);

    public static void DeletelLocalPush() => javaObj?.Delete(primaryKey);
}

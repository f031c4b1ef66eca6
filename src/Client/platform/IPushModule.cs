namespace Game;

/// <summary>Reminds players of the game while it doesn't run.</summary>
[ForScripts]
public interface IPushModule : IPlatformModule
{
    void AddLocalNotification(
        string channel, int notificationId, long fireTime, int actionType, string actionParam, string title, string content,
        string androidTickerText, string iosActionText, int iosRepeatType);

    void ClearLocalNotification(string channel);
}

/// <summary>Nobody is reminded.</summary>
public sealed class EmptyPushModule : EmptyModule<EmptyPushModule>, IPushModule
{
    public void AddLocalNotification(
        string channel, int notificationId, long fireTime, int actionType, string actionParam, string title, string content,
        string androidTickerText, string iosActionText, int iosRepeatType) { }

    public void ClearLocalNotification(string channel) { }
}

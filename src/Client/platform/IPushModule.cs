/*
 * Schedules and clears notifications by channel. PlatformManager forwards the scripts' requests
 * here, and the empty variant drops them, so callers needn't check whether the platform has the
 * service.
 */
namespace Game;

/// <summary>Shows notifications at a given time.</summary>
[ForScripts]
public interface IPushModule : IPlatformModule
{
    /// <summary>
    /// The channel comes first here but last in PlatformManager.AddLocalNotification, which
    /// reorders the arguments.
    /// </summary>
    void AddLocalNotification(
        string channel, int notificationId, long fireTime, int actionType, string actionParam, string title, string content,
        string androidTickerText, string iosActionText, int iosRepeatType);

    void ClearLocalNotification(string channel);
}

public sealed class EmptyPushModule : EmptyModule<EmptyPushModule>, IPushModule
{
    public void AddLocalNotification(
        string channel, int notificationId, long fireTime, int actionType, string actionParam, string title, string content,
        string androidTickerText, string iosActionText, int iosRepeatType) { }

    public void ClearLocalNotification(string channel) { }
}

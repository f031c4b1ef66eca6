/*
 * Gives scripts and C# the same strings for naming event types. Each constant's value is its own
 * name, so renaming one also changes the string, and scripts that spell it out would no longer
 * match.
 */
namespace Game;

/// <summary>The types of events in <see cref="EventManager"/>.</summary>
[ForScripts]
public static class EventQueueName
{
    public const string EventNodePlayCG = nameof(EventNodePlayCG);
    public const string EventNodeStartStory = nameof(EventNodeStartStory);
    public const string EventNodeBeginnerGuide = nameof(EventNodeBeginnerGuide);
    /// <summary>
    /// The spelling is part of the value and equals the class name, so change it only together with
    /// its users.
    /// </summary>
    public const string EventNodeHomeLeveUp = nameof(EventNodeHomeLeveUp);
    public const string EventNodeUnlockModule = nameof(EventNodeUnlockModule);
    public const string EventNodeFirstGetItem = nameof(EventNodeFirstGetItem);
    public const string EventNodeGuideWnd = nameof(EventNodeGuideWnd);
    public const string EventNodeOpenActivityWnd = nameof(EventNodeOpenActivityWnd);
    public const string EventNodeNotificationWnd = nameof(EventNodeNotificationWnd);
    public const string EventNodeGetItemTips = nameof(EventNodeGetItemTips);
    public const string EventNodeShowToast = nameof(EventNodeShowToast);
    public const string EventNodeChatToast = nameof(EventNodeChatToast);
}

/*
 * Defines the JSON records for push notifications. OzriPushModule fills an OZRILocalNotification
 * to schedule one, and reads the same type back from an OZRIPushResult when one is shown. The
 * names in JsonProp are the JSON keys, so renaming a property is harmless to the format, but
 * changing its key isn't.
 */
namespace Game;

/// <summary>A notification for a given time.</summary>
[NotReplaceable]
public sealed class OZRILocalNotification : JsonSerializable
{
    [JsonProp("notificationID")]
    public int NotificationID { get; set; }

    [JsonProp("actionType")]
    public int ActionType { get; set; }

    [JsonProp("soundEnabled")]
    public int SoundEnabled { get; set; }

    [JsonProp("lights")]
    public int Lights { get; set; }

    [JsonProp("vibrate")]
    public int Vibrate { get; set; }

    [JsonProp("fireTime")]
    public long FireTime { get; set; }

    [JsonProp("title")]
    public string? Title { get; set; }

    [JsonProp("content")]
    public string? Content { get; set; }

    [JsonProp("tickerText")]
    public string? TickerText { get; set; }

    [JsonProp("actionParameter")]
    public string? ActionParameter { get; set; }

    [JsonProp("ringUri")]
    public string? RingUri { get; set; }

    [JsonProp("smallIcon")]
    public string? SmallIcon { get; set; }
}

/// <summary>A notification was requested, removed, shown or clicked: see <see cref="OZRIBaseResult.MethodId"/>.</summary>
[NotReplaceable]
public sealed class OZRIPushResult : OZRIBaseResult
{
    [JsonProp("type")]
    public int Type { get; set; }

    /// <summary>
    /// JSON inside JSON: this text has to be parsed again as an OZRILocalNotification. It can be
    /// null, so check it first.
    /// </summary>
    [JsonProp("notification")]
    public string? Notification { get; set; }
}

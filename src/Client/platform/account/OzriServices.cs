/*
 * Passes sharing, performance figures, events, location and notifications between the game and the
 * platform. Outgoing calls convert their arguments and go straight to OZRIAPI or its adapter,
 * without waiting for an outcome. OzriLBSModule and OzriPushModule also listen for results: their
 * Init adds handlers to OZRIResults, and their Dispose has to remove the same ones. Country data
 * ends up in PlatformManager, and notifications shown during the game become toasts.
 */
using System.Globalization;
using Engine;

namespace Game;

/// <summary>Shares texts, links and images.</summary>
[ForScripts]
public sealed class OzriFriendModule : OzriModule<OzriFriendModule>, IFriendModule
{
    public void ShareText(string text, string channel) =>
        Share(new OZRIFriendReqInfo { Type = (int)OZRIFriendReqType.Friend_REQ_TEXT, Description = text }, channel);

    public void ShareLink(string link, string channel) =>
        Share(new OZRIFriendReqInfo { Type = (int)OZRIFriendReqType.Friend_REQ_LINK, Link = link }, channel);

    public void ShareImg(string path, string channel) =>
        Share(new OZRIFriendReqInfo { Type = (int)OZRIFriendReqType.Friend_REQ_IMAGE, ImagePath = path }, channel);

    /// <summary>
    /// The three public methods differ in the type and the one property they fill. The adapter
    /// takes the request as text, hence ToString.
    /// </summary>
    static void Share(OZRIFriendReqInfo info, string channel) => OZRIAPI.Adapter.Share(info.ToString(), channel);
}

/// <summary>Reports the game's performance.</summary>
[ForScripts]
public sealed class OzriGPMModule : OzriModule<OzriGPMModule>, IGPMModule
{
    public void MarkLevelLoad(string levelName) => OZRIAPI.MarkSessionLoad(levelName);

    public void MarkLevelClosed() => OZRIAPI.MarkSessionClosed();

    public void PostNetworkLatency(int num) => OZRIAPI.Adapter.PostNetworkLatencyInSession(num);

    public void PostStepEvent(
        string eventName, uint stepId, string stepName, bool result, int errorCode, string extraJson) =>
        OZRIAPI.Adapter.ReportCustomEventStep(eventName, stepId, stepName, result, errorCode, extraJson);

    public void PostFrameTimeInSession(float deltaTime) => OZRIAPI.PostFrameTimeInSession(deltaTime);
}

/// <summary>Reports what players do.</summary>
[ForScripts]
public sealed class OzriReportModule : OzriModule<OzriReportModule>, IReportModule
{
    /// <summary>
    /// The adapter takes the parameters as a single JSON text; "{}" means that there is no extra
    /// data.
    /// </summary>
    public void reportEvent(string eventName, Dictionary<string, string> paramsDic, string channel) =>
        OZRIAPI.Adapter.ReportEvent(eventName, Json.Write(paramsDic), channel, "{}");
}

/// <summary>Determines the player's country.</summary>
[ForScripts]
public sealed class OzriLBSModule : OzriModule<OzriLBSModule>, ILBSModule
{
    public override void Init()
    {
        // The handler is added before the request, so that even an immediate answer is received.
        OZRIResults.IPInfo.Add(OnIPInfoResultEvent);
        GetIPInfo();
    }

    public override void Dispose() => OZRIResults.IPInfo.Remove(OnIPInfoResultEvent);

    /// <summary>
    /// Returns at once. The country is known only after OnIPInfoResultEvent has run, and until then
    /// PlatformManager keeps its earlier values.
    /// </summary>
    public void GetIPInfo() => OZRIAPI.Adapter.RequestIPInfo();

    public void OnIPInfoResultEvent(OZRILBSIPInfoResult result)
    {
        var platform = PlatformManager.Instance;
        // A region of "840" sets the code 840, while a missing or non-numeric one leaves the
        // earlier code in place. The country is overwritten in both cases, with "" if the result
        // has none.
        if (int.TryParse(result.Region, NumberStyles.Integer, CultureInfo.InvariantCulture, out int region))
            platform.RegionCode = region;
        platform.Country = result.Alpha2 ?? "";
    }
}

/// <summary>Shows notifications at a given time.</summary>
[ForScripts]
public sealed class OzriPushModule : OzriModule<OzriPushModule>, IPushModule
{
    public override void Init()
    {
        OZRIAPI.Adapter.RegisterPush(OZRIChannel.Firebase, account: "");
        OZRIResults.PushBase.Add(OnPushBaseResultEvent);
        OZRIResults.Push.Add(OnPushResultEvent);
    }

    /// <summary>
    /// The handlers go first, so a result of unregistering no longer reaches them.
    /// </summary>
    public override void Dispose()
    {
        OZRIResults.PushBase.Remove(OnPushBaseResultEvent);
        OZRIResults.Push.Remove(OnPushResultEvent);
        OZRIAPI.Adapter.UnregisterPush(OZRIChannel.Firebase);
    }

    /// <summary>
    /// Properties that aren't set here keep their defaults: SoundEnabled, Lights and Vibrate are
    /// sent as 0, and RingUri and SmallIcon as null.
    /// </summary>
    public void AddLocalNotification(
        string channel, int notificationId, long fireTime, int actionType, string actionParam, string title, string content,
        string androidTickerText, string iosActionText, int iosRepeatType) =>
        OZRIAPI.Adapter.AddLocalNotification(channel, new OZRILocalNotification
        {
            NotificationID = notificationId,
            FireTime = fireTime,
            ActionType = actionType,
            ActionParameter = actionParam,
            Title = title,
            Content = content,
            TickerText = androidTickerText,
        }.ToString());

    public void ClearLocalNotification(string channel) => OZRIAPI.Adapter.ClearLocalNotifications(channel);

    /// <summary>Does nothing. Scripts can replace it.</summary>
    public void OnPushBaseResultEvent(OZRIBaseResult result) { }

    /// <summary>While the game is running, a notification is shown like all other messages.</summary>
    public void OnPushResultEvent(OZRIPushResult result)
    {
        // The same event also reports requested, removed and clicked notifications, which mustn't
        // cause a toast. A shown one without content data is skipped, too, as there is nothing to
        // parse.
        if (result is not { MethodId: (int)OZRIMethodID.OZRI_PUSH_NOTIFICATION_SHOW, Notification: { } json })
            return;
        var notification = JsonSerializable.Read<OZRILocalNotification>(json);
        // "Event" and "Starts now" give "Event: Starts now". Leaving out empty parts avoids a
        // dangling ": " when only one of them is set.
        GameEvents.GameMsg_ShowToast.Raise(
            string.Join(": ", new[] { notification.Title, notification.Content }.Where(static text => !string.IsNullOrEmpty(text))));
    }
}

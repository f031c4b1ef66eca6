/*
 * Serves the parts of the platform that need no account: it filters notices, keeps the player's
 * age and consents, shares through the clipboard, opens web pages and times notifications. A
 * request usually does its work or hands it to SendResult as a function, and the game gets the
 * outcome through its callback, not as a return value. Statuses are stored in Preferences and
 * reported together after each change. Timers of notifications live in a dictionary until they are
 * replaced or cleared, and pass their message through Enqueue when they fire.
 */
using System.Globalization;
using System.Text.Json.Nodes;
using Engine;
using Engine.Display;
using Game;
using static Game.OZRIErrorCode;
using static Game.OZRIMethodID;

namespace Play;

// Notices, compliance, sharing, web pages and notifications.
public sealed partial class LocalAdapter
{
    /// <summary>
    /// These are keys in Preferences. SendStatus reads all three, whichever of them was changed.
    /// </summary>
    const string Adult = "AdultStatus";
    const string ParentalConsent = "ParentCertificateStatus";
    const string EUConsent = "EUAgreeStatus";

    /// <summary>The timers of notifications, by channel and id.</summary>
    readonly Dictionary<(string? Channel, int Id), System.Threading.Timer> notificationTimers = [];

    public string? RequestNoticeData(string? region, string? langType, string? extraJson)
    {
        // The notices are chosen when the function runs, so the time that counts for IsDue is that
        // of the answer, not of the request.
        SendResult(OZRI_NOTICE_REQUEST_DATA, () => new JsonObject
        {
            ["notice_list"] = new JsonArray([.. platform.Notices.Where(IsDue).Select(notice => InLanguage(notice, langType))]),
        });
        return "";
    }

    // Age and consents.

    public bool SetUserProfile(string? gameId, string? openId, string? token, int channelId, string? region)
    {
        // The arguments aren't used. The game gets the stored statuses, as it does from
        // QueryUserStatus.
        SendStatus(OZRI_COMPLIANCE_SET_USER_PROFILE);
        return true;
    }

    public void QueryUserStatus() => SendStatus(OZRI_COMPLIANCE_QUERY_USER_STATUS);

    public void SetAdulthood(int status) => SaveStatus(Adult, status, OZRI_COMPLIANCE_SET_ADULTHOOD);

    public void SetEUAgreeStatus(int status) => SaveStatus(EUConsent, status, OZRI_COMPLIANCE_SET_EU_AGREE_STATUS);

    public void SetParentCertificateStatus(int status) =>
        SaveStatus(ParentalConsent, status, OZRI_COMPLIANCE_SET_PARENT_CERTIFICATE_STATUS);

    public void CommitBirthday(string? birthday)
    {
        // Null or any other format, such as a day without its leading zero, ends here and leaves
        // the stored status as it was.
        if (!DateOnly.TryParseExact(birthday, "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out var birthDate))
            SendResult(OZRI_COMPLIANCE_COMMIT_BIRTHDAY, code: INVALID_ARGUMENT);
        else
        {
            // With an adult age of 18, players are adults from their 18th birthday on, including
            // that day. For a birthday on February 29, AddYears gives February 28 if the resulting
            // year isn't a leap year. Only the outcome is stored, not the date.
            bool isAdult = birthDate.AddYears(platform.AdultAge) <= DateOnly.FromDateTime(Clock.Now);
            SaveStatus(Adult, (int)(isAdult ? ComplianceAgeStatus.Adult : ComplianceAgeStatus.Minor), OZRI_COMPLIANCE_COMMIT_BIRTHDAY);
        }
    }

    public void SendEmail(string? email, string? userName) => SendNotSupported(OZRI_COMPLIANCE_SEND_EMAIL);

    public void LaunchCustomerUI(string profileJson) => SendNotSupported(OZRI_CUSTOMER_LAUNCH_UI);

    // Shared texts and links are copied to the clipboard. Images are saved, and their path is copied.

    public void Share(string infoJson, string? channel)
    {
        // The type is a plain number in the JSON. Numbers without a case below are answered as not
        // supported.
        var info = JsonSerializable.Read<OZRIFriendReqInfo>(infoJson);
        switch ((OZRIFriendReqType)info.Type)
        {
            case OZRIFriendReqType.Friend_REQ_TEXT:
                Screen.Window.Clipboard = info.Description ?? "";
                SendResult(OZRI_FRIEND_SHARE);
                break;
            case OZRIFriendReqType.Friend_REQ_LINK:
                Screen.Window.Clipboard = info.Link ?? "";
                SendResult(OZRI_FRIEND_SHARE);
                break;
            // Has to stay above the other case for images, which reads the path without checking
            // it again.
            case OZRIFriendReqType.Friend_REQ_IMAGE when info.ImagePath == null || !Folders.Contains(info.ImagePath):
                Log.Warning($"Only the game's own images can be shared, so {info.ImagePath} can't");
                SendResult(OZRI_FRIEND_SHARE, code: INVALID_ARGUMENT);
                break;
            case OZRIFriendReqType.Friend_REQ_IMAGE:
                // The name is fixed before the function below runs, so the clipboard and the
                // written file have the same path. Milliseconds keep images apart that are shared
                // within one second, and dots replace the colons that Windows doesn't allow in
                // file names.
                string file = Path.Combine(Folders.Persistent, "Shared", $"{Clock.Now:yyyy-MM-dd HH.mm.ss.fff}.png");
                Screen.Window.Clipboard = file;
                SendResult(OZRI_FRIEND_SHARE, () =>
                {
                    SafeFile.Write(file, File.ReadAllBytes(info.ImagePath));
                    return [];
                });
                break;
            default:
                SendNotSupported(OZRI_FRIEND_SHARE);
                break;
        }
    }

    public void SendMessage(string infoJson, string? channel) => SendNotSupported(OZRI_FRIEND_SEND_MESSAGE);

    public void QueryFriends(int page, int count, bool isInGame, string? channel, string? extraJson) =>
        SendNotSupported(OZRI_FRIEND_QUERY_FRIENDS);

    // Web pages open outside the game, so they can't send messages to it.

    public void OpenUrl(
        string? url, OZRIWebViewOrientation screenOrientation, bool fullScreenEnable, bool encryptEnable,
        bool systemBrowserEnable, string? extraJson)
    {
        // Null and relative addresses fail in TryCreate, and others such as "file:" fail by their
        // scheme. Uri turns the scheme into lower case, so "HTTPS:" is accepted, too.
        if (Uri.TryCreate(url, UriKind.Absolute, out var page) && page.Scheme is "http" or "https")
        {
            browser(page);
            // The page is reported as closed right after it was opened, because nothing here
            // follows what happens in the browser.
            SendResult(OZRI_WEBVIEW_CLOSE_URL);
        }
        else
        {
            Log.Warning("Only web pages can be opened, but the address belongs to something else");
            SendResult(OZRI_WEBVIEW_CLOSE_URL, code: INVALID_ARGUMENT);
        }
    }

    public string? GetEncryptUrl(string? url) => url;

    public void CallJS(string? jsonJsParam) { }

    // Notifications. They are only shown while the game is running.

    public void RegisterPush(string? channel, string? account) => SendResult(OZRI_PUSH_REGISTER);

    public void UnregisterPush(string? channel) => SendResult(OZRI_PUSH_UNREGISTER);

    public void SetTag(string? channel, string? tag) => SendNotSupported(OZRI_PUSH_SET_TAG);

    public void DeleteTag(string? channel, string? tag) => SendNotSupported(OZRI_PUSH_DELETE_TAG);

    public void SetAccount(string? channel, string? account) => SendNotSupported(OZRI_PUSH_SET_ACCOUNT);

    public void DeleteAccount(string? channel, string? account) => SendNotSupported(OZRI_PUSH_DELETE_ACCOUNT);

    /// <summary>The notification contains the time to show it, in seconds since 1970.</summary>
    public void AddLocalNotification(string? channel, string localNotificationJson)
    {
        // The longest time that timers support. The game will have been closed by then.
        const long MaxWait = 49 * 24 * 3600;
        var notification = JsonSerializable.Read<OZRILocalNotification>(localNotificationJson);
        // A time in the past gives 0, so the notification is shown right away. Anything beyond 49
        // days is cut to 4,233,600 seconds, since a timer throws an exception if it has to wait
        // longer than about 49.7 days.
        long wait = Math.Clamp(notification.FireTime - new DateTimeOffset(Clock.UtcNow).ToUnixTimeSeconds(), 0, MaxWait);
        var key = (channel, notification.NotificationID);
        // The same ID in the same channel replaces the earlier notification. Without Dispose, the
        // old timer would still fire.
        if (notificationTimers.Remove(key, out var old))
            old.Dispose();
        // Sent before the timer exists, so the game is told that the notification was added before
        // it is shown, even if the wait is 0.
        SendResult(OZRI_PUSH_ADD_LOCAL_NOTIFICATION, new JsonObject { ["notification"] = localNotificationJson });
        // Timers fire on a thread of the thread pool, so the call goes through Enqueue instead of
        // reaching the game from there. The infinite period lets it fire once. The dictionary also
        // keeps the timer alive, as one without references can be garbage collected before it
        // fires.
        notificationTimers[key] = new System.Threading.Timer(
            _ => Enqueue(() => callback?.Invoke((int)OZRI_PUSH_NOTIFICATION_SHOW, new JsonObject
            {
                ["method_id"] = (int)OZRI_PUSH_NOTIFICATION_SHOW,
                ["notification"] = localNotificationJson,
            }.ToJsonString())), null, TimeSpan.FromSeconds(wait), Timeout.InfiniteTimeSpan);
    }

    public void ClearLocalNotifications(string? channel)
    {
        // ToArray collects the matches first, because the loop removes entries from the
        // dictionary. Null only matches notifications that were added without a channel.
        foreach (var (key, timer) in notificationTimers.Where(entry => entry.Key.Channel == channel).ToArray())
        {
            timer.Dispose();
            notificationTimers.Remove(key);
        }
        SendResult(OZRI_PUSH_CLEAR_LOCAL_NOTIFICATIONS);
    }

    /// <summary>
    /// Whether the notice has started and not ended yet. Times are in seconds since 1970; notices without an end stay.
    /// </summary>
    static bool IsDue(JsonObject notice)
    {
        long now = new DateTimeOffset(Clock.UtcNow).ToUnixTimeSeconds();
        // A missing end counts as 0, which means no end. With a start of 100 and an end of 200, a
        // notice is due from 100 to 199.
        long end = (long?)notice["end_time"] ?? 0;
        return ((long?)notice["start_time"] ?? 0) <= now && (end == 0 || now < end);
    }

    /// <summary>A copy of the notice with only one text: the one in the player's language, or else the first.</summary>
    static JsonObject InLanguage(JsonObject notice, string? language)
    {
        // The notices are used again for later requests, maybe in another language. A JSON node
        // can also have only one parent, so the originals can't be put into the answer; the same
        // goes for the text below.
        var copy = notice.DeepClone().AsObject();
        // A notice with a single text keeps it, whatever its language is.
        if (copy["content_list"] is JsonArray { Count: > 1 } texts)
        {
            var text = texts.FirstOrDefault(text => (string?)text!["language"] == language) ?? texts[0];
            copy["content_list"] = new JsonArray(text!.DeepClone());
        }
        return copy;
    }

    /// <summary>
    /// Stores the status first, since SendStatus reads it back from the preferences.
    /// </summary>
    void SaveStatus(string preference, int status, OZRIMethodID id)
    {
        Preferences.Set(preference, status);
        SendStatus(id);
    }

    /// <summary>
    /// The object is built during the call, not when the result is delivered, so each answer shows
    /// the statuses as they were at its request.
    /// </summary>
    void SendStatus(OZRIMethodID id) => SendResult(id, new JsonObject
    {
        ["adult_check_status"] = Preferences.GetInt(Adult),
        ["parent_certificate_status"] = Preferences.GetInt(ParentalConsent),
        ["eu_user_agree_status"] = Preferences.GetInt(EUConsent),
        ["code"] = platform.Country,
        ["adult_age"] = platform.AdultAge,
        ["ts"] = $"{new DateTimeOffset(Clock.UtcNow).ToUnixTimeSeconds()}",
    });
}

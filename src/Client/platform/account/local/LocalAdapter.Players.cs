using System.Diagnostics;
using System.Globalization;
using System.Text.Json.Nodes;
using Engine;
using Engine.Display;
using static Game.OZRIErrorCode;
using static Game.OZRIMethodID;

namespace Game;

// What players are told and asked, and what they show to others.
public sealed partial class LocalAdapter
{
    const string Adult = "AdultStatus";
    const string ParentsAgree = "ParentCertificateStatus";
    const string EUAgree = "EUAgreeStatus";

    /// <summary>By their channel and id.</summary>
    readonly Dictionary<(string? Channel, int Id), System.Threading.Timer> reminders = [];

    /// <summary>Opens a web page beside the game.</summary>
    public Action<Uri> Browser { get; init; } = static page =>
        Process.Start(new ProcessStartInfo(page.AbsoluteUri) { UseShellExecute = true })?.Dispose();

    public string? RequestNoticeData(string? region, string? langType, string? extraJson)
    {
        Answer(OZRI_NOTICE_REQUEST_DATA, () => new JsonObject
        {
            ["notice_list"] = new JsonArray([.. platform.Notices.Where(IsDue).Select(notice => InLanguage(notice, langType))]),
        });
        return "";
    }

    // Ages and consents.

    public bool SetUserProfile(string? gameId, string? openId, string? token, int channelId, string? region)
    {
        AnswerStatus(OZRI_COMPLIANCE_SET_USER_PROFILE);
        return true;
    }

    public void QueryUserStatus() => AnswerStatus(OZRI_COMPLIANCE_QUERY_USER_STATUS);

    public void SetAdulthood(int status) => Keep(Adult, status, OZRI_COMPLIANCE_SET_ADULTHOOD);

    public void SetEUAgreeStatus(int status) => Keep(EUAgree, status, OZRI_COMPLIANCE_SET_EU_AGREE_STATUS);

    public void SetParentCertificateStatus(int status) =>
        Keep(ParentsAgree, status, OZRI_COMPLIANCE_SET_PARENT_CERTIFICATE_STATUS);

    public void CommitBirthday(string? birthday)
    {
        if (!DateOnly.TryParseExact(birthday, "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out var born))
            Answer(OZRI_COMPLIANCE_COMMIT_BIRTHDAY, code: INVALID_ARGUMENT);
        else
        {
            bool grownUp = born.AddYears(platform.AdultAge) <= DateOnly.FromDateTime(Clock.Now);
            Keep(Adult, (int)(grownUp ? ComplianceAgeStatus.Adult : ComplianceAgeStatus.Minor), OZRI_COMPLIANCE_COMMIT_BIRTHDAY);
        }
    }

    public void SendEmail(string? email, string? userName) => Refuse(OZRI_COMPLIANCE_SEND_EMAIL);

    public void LaunchCustomerUI(string profileJson) => Refuse(OZRI_CUSTOMER_LAUNCH_UI);

    // Shares can be pasted elsewhere: a text as it is, a picture as the file in which it is kept.

    public void Share(string infoJson, string? channel)
    {
        var info = JsonSerializable.Read<OZRIFriendReqInfo>(infoJson);
        switch ((OZRIFriendReqType)info.Type)
        {
            case OZRIFriendReqType.Friend_REQ_TEXT:
                Screen.Window.Clipboard = info.Description ?? "";
                Answer(OZRI_FRIEND_SHARE);
                break;
            case OZRIFriendReqType.Friend_REQ_LINK:
                Screen.Window.Clipboard = info.Link ?? "";
                Answer(OZRI_FRIEND_SHARE);
                break;
            case OZRIFriendReqType.Friend_REQ_IMAGE when info.ImagePath == null || !Folders.Contains(info.ImagePath):
                Log.Warning($"Only the game's own pictures can be shared, so {info.ImagePath} isn't");
                Answer(OZRI_FRIEND_SHARE, code: INVALID_ARGUMENT);
                break;
            case OZRIFriendReqType.Friend_REQ_IMAGE:
                string kept = Path.Combine(Folders.Persistent, "Shared", $"{Clock.Now:yyyy-MM-dd HH.mm.ss.fff}.png");
                Screen.Window.Clipboard = kept;
                Answer(OZRI_FRIEND_SHARE, () =>
                {
                    SafeFile.Write(kept, File.ReadAllBytes(info.ImagePath));
                    return [];
                });
                break;
            default:
                Refuse(OZRI_FRIEND_SHARE);
                break;
        }
    }

    public void SendMessage(string infoJson, string? channel) => Refuse(OZRI_FRIEND_SEND_MESSAGE);

    public void QueryFriends(int page, int count, bool isInGame, string? channel, string? extraJson) =>
        Refuse(OZRI_FRIEND_QUERY_FRIENDS);

    // Pages open beside the game, so they can't talk to it.

    public void OpenUrl(
        string? url, OZRIWebViewOrientation screenOrientation, bool fullScreenEnable, bool encryptEnable,
        bool systemBrowserEnable, string? extraJson)
    {
        if (Uri.TryCreate(url, UriKind.Absolute, out var page) && page.Scheme is "http" or "https")
        {
            Browser(page);
            Answer(OZRI_WEBVIEW_CLOSE_URL);
        }
        else
        {
            Log.Warning("Only web pages can be opened, so something else isn't");
            Answer(OZRI_WEBVIEW_CLOSE_URL, code: INVALID_ARGUMENT);
        }
    }

    public string? GetEncryptUrl(string? url) => url;

    public void CallJS(string? jsonJsParam) { }

    // Reminders, as long as the game runs.

    public void RegisterPush(string? channel, string? account) => Answer(OZRI_PUSH_REGISTER);

    public void UnregisterPush(string? channel) => Answer(OZRI_PUSH_UNREGISTER);

    public void SetTag(string? channel, string? tag) => Refuse(OZRI_PUSH_SET_TAG);

    public void DeleteTag(string? channel, string? tag) => Refuse(OZRI_PUSH_DELETE_TAG);

    public void SetAccount(string? channel, string? account) => Refuse(OZRI_PUSH_SET_ACCOUNT);

    public void DeleteAccount(string? channel, string? account) => Refuse(OZRI_PUSH_DELETE_ACCOUNT);

    /// <summary>The time is in seconds since 1970.</summary>
    public void AddLocalNotification(string? channel, string localNotificationJson)
    {
        // Timers go no further; by then the game has been closed.
        const long Latest = 49 * 24 * 3600;
        var reminder = JsonSerializable.Read<OZRILocalNotification>(localNotificationJson);
        long wait = Math.Clamp(reminder.FireTime - new DateTimeOffset(Clock.UtcNow).ToUnixTimeSeconds(), 0, Latest);
        var key = (channel, reminder.NotificationID);
        if (reminders.Remove(key, out var old))
            old.Dispose();
        Answer(OZRI_PUSH_ADD_LOCAL_NOTIFICATION, new JsonObject { ["notification"] = localNotificationJson });
        reminders[key] = new System.Threading.Timer(
            _ => Enqueue(() => callback?.Invoke((int)OZRI_PUSH_NOTIFICATION_SHOW, new JsonObject
            {
                ["method_id"] = (int)OZRI_PUSH_NOTIFICATION_SHOW,
                ["notification"] = localNotificationJson,
            }.ToJsonString())), null, TimeSpan.FromSeconds(wait), Timeout.InfiniteTimeSpan);
    }

    public void ClearLocalNotifications(string? channel)
    {
        foreach (var (key, reminder) in reminders.Where(known => known.Key.Channel == channel).ToArray())
        {
            reminder.Dispose();
            reminders.Remove(key);
        }
        Answer(OZRI_PUSH_CLEAR_LOCAL_NOTIFICATIONS);
    }

    /// <summary>Between its times, in seconds since 1970. One without an end stays.</summary>
    static bool IsDue(JsonObject notice)
    {
        long now = new DateTimeOffset(Clock.UtcNow).ToUnixTimeSeconds();
        long end = (long?)notice["end_time"] ?? 0;
        return ((long?)notice["start_time"] ?? 0) <= now && (end == 0 || now < end);
    }

    /// <summary>With its texts in one language only: the player's if it has that, else the first.</summary>
    static JsonObject InLanguage(JsonObject notice, string? language)
    {
        var found = notice.DeepClone().AsObject();
        if (found["content_list"] is JsonArray { Count: > 1 } texts)
        {
            var text = texts.FirstOrDefault(text => (string?)text!["language"] == language) ?? texts[0];
            found["content_list"] = new JsonArray(text!.DeepClone());
        }
        return found;
    }

    void Keep(string what, int status, OZRIMethodID id)
    {
        Preferences.Set(what, status);
        AnswerStatus(id);
    }

    void AnswerStatus(OZRIMethodID id) => Answer(id, new JsonObject
    {
        ["adult_check_status"] = Preferences.GetInt(Adult),
        ["parent_certificate_status"] = Preferences.GetInt(ParentsAgree),
        ["eu_user_agree_status"] = Preferences.GetInt(EUAgree),
        ["code"] = platform.Country,
        ["adult_age"] = platform.AdultAge,
        ["ts"] = $"{new DateTimeOffset(Clock.UtcNow).ToUnixTimeSeconds()}",
    });
}

/*
 * Connects the numeric ids of the library with typed kinds of results. OZRIMessageCenter asks
 * KindOf for the kind of an id and lets it dispatch the JSON; an id without a route gives null,
 * and the message center drops that result. Static fields are initialised from top to bottom, so
 * the kinds must stay above routes, which would otherwise store nulls. A new result needs both a
 * kind and an entry in routes.
 */
using static Game.OZRIMethodID;

namespace Game;

/// <summary>All kinds of results from the platform's library, and the ids with which they are sent.</summary>
[NotReplaceable]
public static class OZRIResults
{
    // The texts are names for the log.

    public static readonly ResultKind<OZRIAuthResult> Auth =
        new("OZRIAuth", "OnAuthResult", "AuthResult", "AuthResultEvent");

    /// <summary>Results that only contain an error code.</summary>
    public static readonly ResultKind<OZRIBaseResult> AuthBase =
        new("OZRIAuth", "OnAuthBaseResult", "AuthBaseResult", "AuthBaseResultEvent");

    /// <summary>
    /// Shared by eight requests, from the check whether an account can be bound to the change of a
    /// profile, so a listener has to find out which request was answered.
    /// </summary>
    public static readonly ResultKind<OZRIAccountResult> Account =
        new("OZRIAuth", "OnAccountResult", "AccountResult", "AccountEvent");

    /// <summary>
    /// Carries the type that OZRIAPI.GetIDTokenResult reads directly, but for the answer that
    /// arrives later through the queue.
    /// </summary>
    public static readonly ResultKind<OZRIIDTokenResult> IDToken =
        new("OZRIAuth", "OnTokenIdResult", "OZRIQueryIDToken", "OnTokenIdResult");

    /// <summary>
    /// Has the same type as AuthBase, PushBase and UpdateBase but is its own object. The id alone
    /// decides which of them gets a result.
    /// </summary>
    public static readonly ResultKind<OZRIBaseResult> FriendBase =
        new("OZRIFriend", "OnFriendMessage", "FriendBaseResult", "FriendBaseEvents");

    public static readonly ResultKind<OZRIFriendResult> Friends =
        new("OZRIFriend", "OnFriendQueryFriend", "FriendResult", "QuereyFriendEvents");

    /// <summary>
    /// OZRI_WEBVIEW_JS_CALL skips the queue: OnOZRIResult dispatches it at once on the thread of
    /// the library. Listeners must therefore cope with other threads, and with a call that
    /// overtakes results still waiting. The other four ids arrive on the main thread.
    /// </summary>
    public static readonly ResultKind<OZRIWebViewResult> WebView =
        new("OZRIWebView", "OnWebViewResult", "WebViewResult", "WebViewResultEvents");

    public static readonly ResultKind<OZRIBaseResult> PushBase =
        new("OZRIPush", "OnPushBaseResult", "PushBaseResult", "PushBaseResultEvents");

    /// <summary>
    /// Covers local notifications as well as those shown or clicked, while registration, tags and
    /// accounts go to PushBase.
    /// </summary>
    public static readonly ResultKind<OZRIPushResult> Push =
        new("OZRIPush", "OnPushResult", "PushResult", "PushNotificationEvents", optional: true);

    public static readonly ResultKind<OZRINoticeResult> Notices =
        new("OZRINotice", "OnNoticeResult", "NoticeResult", "NoticeResultEvents");

    public static readonly ResultKind<OZRIToolsResult> Tools =
        new("OZRITools", "OnToolsResult", "ToolsResult", "ToolsResultEvents");

    /// <summary>
    /// Repeats the "ToolsResult" text of Tools, which doesn't mix them up, because results are
    /// routed by id and not by these texts.
    /// </summary>
    public static readonly ResultKind<OZRIDNSResult> DNS =
        new("OZRITools", "QueryIpByHost", "ToolsResult", "DNSResultEvents");

    /// <summary>
    /// The first two texts are empty, so the log has no such names for this kind. Routing isn't
    /// affected.
    /// </summary>
    public static readonly ResultKind<OZRIDeviceLevelResult> DeviceLevel =
        new("", "", "DeviceLevelResult", "DeviceLevelResult");

    public static readonly ResultKind<OZRIDirTreeResult> DirTree =
        new("OZRIDir", "OnDirResult", "DirTreeResult", "DirTreeResultEvents");

    /// <summary>
    /// Seven requests, setters as well as queries, answer with this one type.
    /// </summary>
    public static readonly ResultKind<OZRIComplianceResult> Compliance =
        new("OZRICompliance", "OnComplianceResult", "ComplianceResult", "ComplianceResultEvents");

    public static readonly ResultKind<OZRIUpdateNewVersionInfo> UpdateNewVersion =
        new("OZRIUpdate", "OnUpdateNewVersionInfo", "UpdateNewVersionInfo", "UpdateNewVersionInfoEvents");

    public static readonly ResultKind<OZRIUpdateProgress> UpdateProgress =
        new("OZRIUpdate", "OnUpdateProgress", "UpdateProgress", "UpdateProgressEvents");

    /// <summary>
    /// The outcome of an update, which has its own id beside those for the version info and the
    /// progress.
    /// </summary>
    public static readonly ResultKind<OZRIBaseResult> UpdateBase =
        new("OZRIUpdate", "OnUpdateMessage", "UpdateBaseResult", "UpdateBaseEvents");

    public static readonly ResultKind<OZRICustomerResult> Customer =
        new("OZRICustomer", "OnCustomerResult", "CustomerResult", "CustomerResultEvents");

    public static readonly ResultKind<OZRILBSIPInfoResult> IPInfo =
        new("OZRILBS", "OnLBSIPInfoResult", "OZRILBSIPInfoResult", "LBSResultEvents");

    /// <summary>
    /// All extension calls answer under a single id, so ExtendMethodName and Channel in the result
    /// are what can tell them apart.
    /// </summary>
    public static readonly ResultKind<OZRIExtendResult> Extend =
        new("OZRIExtend", "ExtendInvoke", "ExtendResult", "ExtendEvents");

    /// <summary>
    /// Written by kind for reading, then flattened to one pair for each id: the entry of Auth
    /// becomes six pairs that share one object. An id listed twice makes ToDictionary throw, which
    /// would make the whole class unusable from its first use. OZRI_AUTH_GET_AUTH_RESULT and
    /// OZRI_ANALYTICS_CRASH_EXTRA_MESSAGE aren't listed, because OnOZRIResult returns before
    /// queueing them. OZRI_AUTH_WAKEUP is stored there and also routed here.
    /// </summary>
    static readonly Dictionary<OZRIMethodID, ResultKind> routes = new (ResultKind Kind, OZRIMethodID[] Ids)[]
    {
        (Auth, [OZRI_AUTH_AUTOLOGIN, OZRI_AUTH_LOGIN, OZRI_AUTH_BIND, OZRI_AUTH_SWITCH_USER, OZRI_AUTH_QUERY_USER_INFO,
            OZRI_AUTH_LOGIN_WITH_CONFIRM_CODE]),
        (AuthBase, [OZRI_AUTH_LOGOUT, OZRI_AUTH_WAKEUP, OZRI_AUTH_SCHEME, OZRI_AUTH_RESET_GUEST]),
        (Account, [OZRI_AUTH_QUERY_CAN_BIND, OZRI_AUTH_REQUEST_VERIFY_CODE, OZRI_AUTH_RESET_PASSWORD, OZRI_AUTH_MODIFY_ACCOUNT,
            OZRI_AUTH_QUERY_REGISTER_STATUS, OZRI_AUTH_QUERY_VERIFY_CODE_STATUS, OZRI_AUTH_QUERY_IS_RECEIVE_EMAIL,
            OZRI_AUTH_MODIFY_PROFILE]),
        (IDToken, [OZRI_AUTH_QUERY_TOKEN_ID]),
        (FriendBase, [OZRI_FRIEND_SHARE, OZRI_FRIEND_SEND_MESSAGE]),
        (Friends, [OZRI_FRIEND_QUERY_FRIENDS]),
        (WebView, [OZRI_WEBVIEW_CLOSE_URL, OZRI_WEBVIEW_GET_ENCRYPT_URL, OZRI_WEBVIEW_JS_CALL, OZRI_WEBVIEW_JS_SHARE,
            OZRI_WEBVIEW_JS_SEND_MESSAGE]),
        (PushBase, [OZRI_PUSH_REGISTER, OZRI_PUSH_UNREGISTER, OZRI_PUSH_SET_TAG, OZRI_PUSH_DELETE_TAG, OZRI_PUSH_SET_ACCOUNT,
            OZRI_PUSH_DELETE_ACCOUNT]),
        (Push, [OZRI_PUSH_ADD_LOCAL_NOTIFICATION, OZRI_PUSH_CLEAR_LOCAL_NOTIFICATIONS, OZRI_PUSH_NOTIFICATION_CALLBACK,
            OZRI_PUSH_NOTIFICATION_SHOW, OZRI_PUSH_NOTIFICATION_CLICK]),
        (Notices, [OZRI_NOTICE_REQUEST_DATA]),
        (Tools, [OZRI_TOOLS_OPEN_DEEP_LINK]),
        (DNS, [OZRI_DNS_QUERY_IP_BY_HOST]),
        (DeviceLevel, [OZRI_ANALYTICS_QUERY_DEVICE_LEVEL]),
        (DirTree, [OZRI_DIR_QUERY_TREE, OZRI_DIR_QUERY_TREE_NODE]),
        (Compliance, [OZRI_COMPLIANCE_SET_USER_PROFILE, OZRI_COMPLIANCE_QUERY_USER_STATUS, OZRI_COMPLIANCE_SET_ADULTHOOD,
            OZRI_COMPLIANCE_SET_EU_AGREE_STATUS, OZRI_COMPLIANCE_SEND_EMAIL, OZRI_COMPLIANCE_COMMIT_BIRTHDAY,
            OZRI_COMPLIANCE_SET_PARENT_CERTIFICATE_STATUS]),
        (UpdateNewVersion, [OZRI_UPDATE_NEW_VERSION_INFO]),
        (UpdateProgress, [OZRI_UPDATE_PROGRESS]),
        (UpdateBase, [OZRI_UPDATE_RESULT]),
        (Customer, [OZRI_CUSTOMER_LAUNCH_UI]),
        (IPInfo, [OZRI_LBS_REQUEST_IPINFO]),
        (Extend, [OZRI_EXTEND_INVOKE]),
    }.SelectMany(route => route.Ids.Select(id => (id, route.Kind))).ToDictionary();

    /// <summary>Null if the game doesn't use the result.</summary>
    public static ResultKind? KindOf(int methodId) => routes.GetValueOrDefault((OZRIMethodID)methodId);
}

/*
 * Defines the operations of the platform's library and the attribute that tells GuardedAdapter how
 * to treat each of them. The adapter stands in front of the library as a proxy: it formats the
 * LogAs message with the call's arguments, forwards the call, and uses Fallback and ResultId if
 * that throws or there is no library. The library delivers later results through the function
 * given to SetCallback, while the adapter sends the result of a failed call to OZRIMessageCenter
 * itself. Each operation needs a LogAs, because the adapter reads it without checking for null.
 */
namespace Game;

/// <summary>
/// The log message for calls of an operation. {0} is replaced with the first argument. Secret arguments must be left out.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class LogAsAttribute(string message) : Attribute
{
    /// <summary>
    /// Used as a string.Format pattern, so literal braces would have to be doubled. The formatting
    /// happens outside the adapter's try block: a placeholder beyond the last argument would throw
    /// into the caller whenever logging is enabled.
    /// </summary>
    public string Message => message;

    /// <summary>What a failed call returns. The default is false or null.</summary>
    public object? Fallback { get; set; }

    /// <summary>The result that a failed call sends, if the game waits for one.</summary>
    public OZRIMethodID ResultId { get; set; }
}

/// <summary>
/// The library of the platform's accounts and services. Operations return immediately. Their results are sent to the callback
/// later, as JSON. <see cref="OZRIResults"/> lists their ids.
/// </summary>
public interface IOzriAdapter
{
    /// <param name="callback">
    /// Gets an <see cref="OZRIMethodID"/> and a JSON text, on any thread. Its return value is sent to the library.
    /// </param>
    [LogAs("SetCallback")]
    void SetCallback(Func<int, string, string> callback);

    [LogAs("GameStart")]
    void GameStart();

    /// <summary>
    /// CrashReports also calls this right after it has reported an unhandled exception, so it can
    /// run while the process is already going down.
    /// </summary>
    [LogAs("GameQuit")]
    void GameQuit();

    // Accounts.

    [LogAs("AutoLogin", ResultId = OZRIMethodID.OZRI_AUTH_AUTOLOGIN)]
    void AutoLogin();

    /// <summary>
    /// Because of ResultId, a failed call still produces a login result, with the code SYSTEM_ERROR
    /// and the exception's message. Without it, a game that waits for the login would get no
    /// answer.
    /// </summary>
    [LogAs("login channel= {0} permissions={1} extraJson={2}", ResultId = OZRIMethodID.OZRI_AUTH_LOGIN)]
    void Login(string? channel, string? permissions, string? extraJson);

    /// <summary>
    /// Names no ResultId, so a failed call is only logged and no result follows.
    /// </summary>
    [LogAs("Logout channel={0} channelOnly={1}")]
    void Logout(string? channel, bool channelOnly);

    [LogAs("Bind channel={0} permissions={1} extraJson={2}")]
    void Bind(string? channel, string? permissions, string? extraJson);

    /// <summary>
    /// Attribute arguments must be constants. The two literals qualify because the compiler joins
    /// them into one.
    /// </summary>
    [LogAs("QueryCanBind channelid = {0}, account_type = {1}, account_plat_type = {2}, account = {3}, "
        + "phone_area_code = {4}, extra_json = {5}")]
    void QueryCanBind(
        int channelid, int accountType, int accountPlatType, string? account, string? phoneAreaCode, string? extraJson);

    /// <summary>
    /// False is also what the caller gets when the call fails, since the adapter uses it for a bool
    /// without a Fallback.
    /// </summary>
    [LogAs("SwitchUser useLaunchUser={0}")]
    bool SwitchUser(bool useLaunchUser);

    [LogAs("QueryUserInfo")]
    void QueryUserInfo();

    /// <summary>
    /// Placeholder {1} is skipped on purpose, because that argument is the confirmation code. The
    /// numbers are argument positions, so a new parameter in front would shift them.
    /// </summary>
    [LogAs("LoginWithConfirmCode actionType{0} extraJson{2}")]
    void LoginWithConfirmCode(int actionType, string? confirmcode, string? extraJson);

    [LogAs("ResetGuest Account")]
    void ResetGuest();

    [LogAs("SetAccountInfo channel= {0} channelId={1} langType={2} accountPlatType={3} extraJson={4}")]
    void SetAccountInfo(string? channel, int channelId, string? langType, int accountPlatType, string? extraJson);

    /// <summary>
    /// Positions 1 and 3, the password and the verification code, are left out. Check the numbers
    /// again after any change to the parameter order, or a secret could move into a logged
    /// position.
    /// </summary>
    [LogAs("Register account= {0} accountType={2} phoneAreaCode={4} profileJson={5} extraJson={6}")]
    void Register(
        string? account, string? password, int accountType, string? verifyCode, string? phoneAreaCode, string? profileJson,
        string? extraJson);

    [LogAs("RequestVerifyCode account= {0} codeType={1} accountType={2} phoneAreaCode={3} extraJson={4}")]
    void RequestVerifyCode(string? account, int codeType, int accountType, string? phoneAreaCode, string? extraJson);

    /// <summary>
    /// Leaves out positions 2, 3 and 5: both passwords and the verification code.
    /// </summary>
    [LogAs("ResetPassword verifyType= {0} account={1} accountType={4} phoneAreaCode={6} extraJson={7}")]
    void ResetPassword(
        int verifyType, string? account, string? password, string? oldPassword, int accountType, string? verifyCode,
        string? phoneAreaCode, string? extraJson);

    /// <summary>
    /// Leaves out positions 2, 4 and 6: the password and the verification codes of the old and the
    /// new account.
    /// </summary>
    [LogAs("ModifyAccount verifyType= {0} account={1} accountType={3} accountModify={5} accountTypeModify={7} "
        + "phoneAreaCode={8} phoneAreaCodeModify={9} extraJson={10}")]
    void ModifyAccount(
        int verifyType, string? account, string? password, int accountType, string? verifyCode, string? accountModify,
        string? verifyCodeModify, int accountTypeModify, string? phoneAreaCode, string? phoneAreaCodeModify, string? extraJson);

    [LogAs("QueryRegisterStatus account={0} accountType={1} phoneAreaCode={2} extraJson={3}")]
    void QueryRegisterStatus(string? account, int accountType, string? phoneAreaCode, string? extraJson);

    /// <summary>
    /// Position 2, the verification code, is left out, so codeType is {3} although it is the third
    /// value shown.
    /// </summary>
    [LogAs("QueryVerifyCodeStatus account={0} accountType={1} codeType={3} phoneAreaCode={4} extraJson={5}")]
    void QueryVerifyCodeStatus(
        string? account, int accountType, string? verifyCode, int codeType, string? phoneAreaCode, string? extraJson);

    [LogAs("QueryIsReceiveEmail account={0} accountType={1} phoneAreaCode={2} extraJson={3}")]
    void QueryIsReceiveEmail(string? account, int accountType, string? phoneAreaCode, string? extraJson);

    [LogAs("ModifyProfile profileJson={0}")]
    void ModifyProfile(string? profileJson);

    /// <summary>
    /// Returns nothing itself. GetIDTokenResult is the operation that hands a token result directly
    /// to the caller.
    /// </summary>
    [LogAs("QueryIDToken")]
    void QueryIDToken();

    /// <returns>An <see cref="OZRIAuthResult"/> as JSON; empty when nobody is logged in.</returns>
    [LogAs("GetAuthResult")]
    string? GetAuthResult();

    /// <returns>An <see cref="OZRIIDTokenResult"/> as JSON.</returns>
    [LogAs("GetIDTokenResult")]
    string? GetIDTokenResult();

    // Friends and shares.

    [LogAs("Share infoJson={0} channel={1}")]
    void Share(string infoJson, string? channel);

    [LogAs("SendMessage infoJson={0} channel={1}")]
    void SendMessage(string infoJson, string? channel);

    [LogAs("QueryFriends page={0} count={1} isInGame={2} channel={3} extraJson={4}")]
    void QueryFriends(int page, int count, bool isInGame, string? channel, string? extraJson);

    // Web pages.

    [LogAs("OpenUrl url={0} screenOrientation={1} fullScreenEnable={2} encryptEnable={3} systemBrowserEnable={4} extraJson={5}")]
    void OpenUrl(
        string? url, OZRIWebViewOrientation screenOrientation, bool fullScreenEnable, bool encryptEnable,
        bool systemBrowserEnable, string? extraJson);

    /// <summary>
    /// A failed call gives null, so the caller needs a way to go on without the address.
    /// </summary>
    [LogAs("GetEncryptUrl url={0}")]
    string? GetEncryptUrl(string? url);

    [LogAs("CallJS jsonJsParam={0}")]
    void CallJS(string? jsonJsParam);

    // Tools.

    [LogAs("IsAppInstalled channel={0} extraJson={1}")]
    bool IsAppInstalled(string? channel, string? extraJson);

    [LogAs("OpenDeepLink link={0}")]
    void OpenDeepLink(string? link);

    /// <summary>
    /// Returns only a bool, not the converted address.
    /// </summary>
    [LogAs("ConvertShortUrl url={0} typeMark={1}")]
    bool ConvertShortUrl(string? url, string? typeMark);

    /// <summary>
    /// Null when the call fails, which leaves the choice of a default to the caller. The project
    /// isn't logged.
    /// </summary>
    [LogAs("GetConfig key={0}")]
    string? GetConfig(string key, string project);

    [LogAs("UpdateConfigs")]
    bool UpdateConfigs(string configsJson, string? project);

    /// <summary>
    /// Logs the key only, so a configured value doesn't reach the log.
    /// </summary>
    [LogAs("UpdateConfig key = {0}")]
    bool UpdateConfig(string key, string? value, string? project);

    /// <summary>
    /// The return type doesn't allow null, which is what a failed call would otherwise give, so the
    /// Fallback supplies an empty text.
    /// </summary>
    [LogAs("GetSDkVersion", Fallback = "")]
    string GetSDKVersion();

    /// <summary>
    /// Hands the address back directly, or an empty text on failure. QueryIpByHost is the variant
    /// without a return value.
    /// </summary>
    [LogAs("GetIpByHost", Fallback = "")]
    string GetIpByHost(string? host);

    [LogAs("QueryIpByHost")]
    void QueryIpByHost(string? host);

    // The platform's own updates.

    /// <param name="infoJson">An <see cref="OZRIUpdateInitInfo"/>.</param>
    [LogAs("Start infoJson={0}")]
    bool UpdateStart(string infoJson);

    /// <summary>
    /// As with UpdateStart and UpdateStop, false doesn't tell a refusal by the library from a
    /// failed call.
    /// </summary>
    [LogAs("Contiue ")]
    bool UpdateContinue();

    [LogAs("Stop ")]
    bool UpdateStop();

    [LogAs("GetCurrentAppVersion", Fallback = "")]
    string GetCurrentAppVersion();

    [LogAs("GetCurrentResourceVersion", Fallback = "")]
    string GetCurrentResourceVersion();

    // Notifications.

    [LogAs("RegisterPush channel={0} account={1}")]
    void RegisterPush(string? channel, string? account);

    [LogAs("UnregisterPush channel={0}")]
    void UnregisterPush(string? channel);

    [LogAs("SetTag channel={0} tag={1}")]
    void SetTag(string? channel, string? tag);

    [LogAs("DeleteTag channel={0} tag={1}")]
    void DeleteTag(string? channel, string? tag);

    [LogAs("SetAccount channel={0} account={1}")]
    void SetAccount(string? channel, string? account);

    [LogAs("DeleteAccount channel={0} account={1}")]
    void DeleteAccount(string? channel, string? account);

    [LogAs("AddLocalNotification channel={0} localNotificationJson={1}")]
    void AddLocalNotification(string? channel, string localNotificationJson);

    [LogAs("ClearLocalNotifications channel={0}")]
    void ClearLocalNotifications(string? channel);

    // Notices, compliance, customer service, the directory and the device.

    [LogAs("RequestNoticeData region={0} langType={1} extraJson={2}")]
    string? RequestNoticeData(string? region, string? langType, string? extraJson);

    /// <summary>
    /// The jump from {1} to {3} leaves out the token.
    /// </summary>
    [LogAs("SetUserProfile gameid={0} openID={1} channelID={3} region={4}")]
    bool SetUserProfile(string? gameId, string? openId, string? token, int channelId, string? region);

    [LogAs("QueryUserStatus")]
    void QueryUserStatus();

    [LogAs("SetAdulthood status={0}")]
    void SetAdulthood(int status);

    [LogAs("SetEUAgreeStatus status={0}")]
    void SetEUAgreeStatus(int status);

    [LogAs("SendEmail email={0} userName={1}")]
    void SendEmail(string? email, string? userName);

    [LogAs("CommitBirthday birthday={0}")]
    void CommitBirthday(string? birthday);

    [LogAs("SetParentCertificateStatus status = {0}")]
    void SetParentCertificateStatus(int status);

    [LogAs("LaunchCustomerUI {0}")]
    void LaunchCustomerUI(string profileJson);

    [LogAs("QueryDirTree tree_id={0}")]
    void QueryDirTree(int treeId);

    [LogAs("QueryDirNode tree_id={0}node_id = {1}")]
    void QueryDirNode(int treeId, int nodeId);

    [LogAs("RequestIPInfo")]
    void RequestIPInfo();

    /// <summary>
    /// A failed call gives false, so callers then see the information as not enabled for
    /// collection.
    /// </summary>
    [LogAs("IsDeviceInfoCollectEnable {0}")]
    bool IsDeviceInfoCollectEnable(string deviceInfoName);

    [LogAs("Invoke channel={0} extendMethodName={1} paramsJson={2}")]
    void ExtendInvoke(string? channel, string? extendMethodName, string? paramsJson);

    // Reports.

    [LogAs("ReportEvent eventName={0} paramsJson={1} specificChannel={2} extraJson={3}")]
    void ReportEvent(string? eventName, string paramsJson, string? specificChannel, string extraJson);

    /// <summary>
    /// Logs the length instead of the data, which is position 1.
    /// </summary>
    [LogAs("ReportBinary eventName={0} length={2} specificChannel={3}")]
    void ReportBinary(string? eventName, string? data, int length, string? specificChannel);

    [LogAs("GetInstanceID channel={0}", Fallback = "")]
    string GetInstanceID(string? channel);

    [LogAs("LogCrashInfo  level={0} tag={1} log={2}")]
    void LogCrashInfo(int level, string? tag, string? log);

    [LogAs("SetCrashUserValue  key={0}")]
    void SetCrashUserValue(string? key, string? value);

    [LogAs("SetCrashUserId userId = {0}")]
    void SetCrashUserId(string? userId);

    [LogAs("SetCrashCallback")]
    void SetCrashCallback();

    /// <summary>
    /// Logs only the parameters. CrashReports passes whole error lines and stack traces here, and
    /// those stay out of this message. It passes "{}" when it has no parameters.
    /// </summary>
    [LogAs("ReportException, paramsJson = {4}")]
    void ReportException(int type, string? name, string? message, string? stack, string paramsJson);

    [LogAs("MarkSessionLoad sessionName = {0}")]
    void MarkSessionLoad(string? sessionName);

    [LogAs("MarkSessionClosed")]
    void MarkSessionClosed();

    /// <summary>
    /// Each call through the adapter boxes its argument and uses reflection, which matters if this
    /// is called often.
    /// </summary>
    [LogAs("PostFrameTimeInSession deltaSeconds = {0}")]
    void PostFrameTimeInSession(float deltaSeconds);

    [LogAs("PostNetworkLatencyInSession latencyMs = {0}")]
    void PostNetworkLatencyInSession(int latencyMs);

    [LogAs("ReportCustomEventStep eventName = {0}, step = {1}, stepName = {2}, result = {3}, errorCode = {4}, paramsJson = {5}")]
    void ReportCustomEventStep(
        string? eventName, uint step, string? stepName, bool result, int errorCode, string? paramsJson);

    /// <summary>
    /// Has no event name, so each placeholder is one lower than in ReportCustomEventStep: the step
    /// is {0} here and {1} there.
    /// </summary>
    [LogAs("ReportLoginStep step = {0}, stepName = {1}, result = {2}, errorCode = {3}, paramsJson = {4}")]
    void ReportLoginStep(uint step, string? stepName, bool result, int errorCode, string? paramsJson);

    /// <summary>
    /// An int needs an explicit Fallback. The adapter's default for types other than bool is null,
    /// which can't be unboxed to an int, so the proxy would throw in the caller. With it, a failed
    /// call gives -1.
    /// </summary>
    [LogAs("GetDeviceLevel", Fallback = -1)]
    int GetDeviceLevel();

    /// <summary>
    /// Without a return value, unlike GetDeviceLevel, and without a ResultId, so a failed query is
    /// only logged.
    /// </summary>
    [LogAs("QueryDeviceLevel")]
    void QueryDeviceLevel();

    [LogAs("SetDeviceLevel {0}")]
    void SetDeviceLevel(int level);
}

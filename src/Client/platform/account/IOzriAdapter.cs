namespace Game;

/// <summary>What the log says when an operation is called: {0} stands for its first argument. Secrets aren't named.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class SaysAttribute(string line) : Attribute
{
    public string Line => line;

    /// <summary>The answer when the library can't be asked, if it isn't false, none or nothing.</summary>
    public object? Otherwise { get; set; }

    /// <summary>What is answered when the call fails, where somebody waits for it.</summary>
    public OZRIMethodID Answers { get; set; }
}

/// <summary>
/// The library of the platform's accounts and services. Every operation returns at once; what comes of it is told later, as
/// a JSON text, to the callback. <see cref="OZRIResults"/> says by which ids.
/// </summary>
public interface IOzriAdapter
{
    /// <param name="callback">Gets an <see cref="OZRIMethodID"/> and a JSON text, on any thread, and may answer.</param>
    [Says("SetCallback")]
    void SetCallback(Func<int, string, string> callback);

    [Says("GameStart")]
    void GameStart();

    [Says("GameQuit")]
    void GameQuit();

    // Accounts.

    [Says("AutoLogin", Answers = OZRIMethodID.OZRI_AUTH_AUTOLOGIN)]
    void AutoLogin();

    [Says("login channel= {0} permissions={1} extraJson={2}", Answers = OZRIMethodID.OZRI_AUTH_LOGIN)]
    void Login(string? channel, string? permissions, string? extraJson);

    [Says("Logout channel={0} channelOnly={1}")]
    void Logout(string? channel, bool channelOnly);

    [Says("Bind channel={0} permissions={1} extraJson={2}")]
    void Bind(string? channel, string? permissions, string? extraJson);

    [Says("QueryCanBind channelid = {0}, account_type = {1}, account_plat_type = {2}, account = {3}, "
        + "phone_area_code = {4}, extra_json = {5}")]
    void QueryCanBind(
        int channelid, int accountType, int accountPlatType, string? account, string? phoneAreaCode, string? extraJson);

    [Says("SwitchUser useLaunchUser={0}")]
    bool SwitchUser(bool useLaunchUser);

    [Says("QueryUserInfo")]
    void QueryUserInfo();

    [Says("LoginWithConfirmCode actionType{0} extraJson{2}")]
    void LoginWithConfirmCode(int actionType, string? confirmcode, string? extraJson);

    [Says("ResetGuest Account")]
    void ResetGuest();

    [Says("SetAccountInfo channel= {0} channelId={1} langType={2} accountPlatType={3} extraJson={4}")]
    void SetAccountInfo(string? channel, int channelId, string? langType, int accountPlatType, string? extraJson);

    [Says("Register account= {0} accountType={2} phoneAreaCode={4} profileJson={5} extraJson={6}")]
    void Register(
        string? account, string? password, int accountType, string? verifyCode, string? phoneAreaCode, string? profileJson,
        string? extraJson);

    [Says("RequestVerifyCode account= {0} codeType={1} accountType={2} phoneAreaCode={3} extraJson={4}")]
    void RequestVerifyCode(string? account, int codeType, int accountType, string? phoneAreaCode, string? extraJson);

    [Says("ResetPassword verifyType= {0} account={1} accountType={4} phoneAreaCode={6} extraJson={7}")]
    void ResetPassword(
        int verifyType, string? account, string? password, string? oldPassword, int accountType, string? verifyCode,
        string? phoneAreaCode, string? extraJson);

    [Says("ModifyAccount verifyType= {0} account={1} accountType={3} accountModify={5} accountTypeModify={7} "
        + "phoneAreaCode={8} phoneAreaCodeModify={9} extraJson={10}")]
    void ModifyAccount(
        int verifyType, string? account, string? password, int accountType, string? verifyCode, string? accountModify,
        string? verifyCodeModify, int accountTypeModify, string? phoneAreaCode, string? phoneAreaCodeModify, string? extraJson);

    [Says("QueryRegisterStatus account={0} accountType={1} phoneAreaCode={2} extraJson={3}")]
    void QueryRegisterStatus(string? account, int accountType, string? phoneAreaCode, string? extraJson);

    [Says("QueryVerifyCodeStatus account={0} accountType={1} codeType={3} phoneAreaCode={4} extraJson={5}")]
    void QueryVerifyCodeStatus(
        string? account, int accountType, string? verifyCode, int codeType, string? phoneAreaCode, string? extraJson);

    [Says("QueryIsReceiveEmail account={0} accountType={1} phoneAreaCode={2} extraJson={3}")]
    void QueryIsReceiveEmail(string? account, int accountType, string? phoneAreaCode, string? extraJson);

    [Says("ModifyProfile profileJson={0}")]
    void ModifyProfile(string? profileJson);

    [Says("QueryIDToken")]
    void QueryIDToken();

    /// <returns>An <see cref="OZRIAuthResult"/> as JSON; empty when nobody is logged in.</returns>
    [Says("GetAuthResult")]
    string? GetAuthResult();

    /// <returns>An <see cref="OZRIIDTokenResult"/> as JSON.</returns>
    [Says("GetIDTokenResult")]
    string? GetIDTokenResult();

    // Friends and shares.

    [Says("Share infoJson={0} channel={1}")]
    void Share(string infoJson, string? channel);

    [Says("SendMessage infoJson={0} channel={1}")]
    void SendMessage(string infoJson, string? channel);

    [Says("QueryFriends page={0} count={1} isInGame={2} channel={3} extraJson={4}")]
    void QueryFriends(int page, int count, bool isInGame, string? channel, string? extraJson);

    // Pages.

    [Says("OpenUrl url={0} screenOrientation={1} fullScreenEnable={2} encryptEnable={3} systemBrowserEnable={4} extraJson={5}")]
    void OpenUrl(
        string? url, OZRIWebViewOrientation screenOrientation, bool fullScreenEnable, bool encryptEnable,
        bool systemBrowserEnable, string? extraJson);

    [Says("GetEncryptUrl url={0}")]
    string? GetEncryptUrl(string? url);

    [Says("CallJS jsonJsParam={0}")]
    void CallJS(string? jsonJsParam);

    // Tools.

    [Says("IsAppInstalled channel={0} extraJson={1}")]
    bool IsAppInstalled(string? channel, string? extraJson);

    [Says("OpenDeepLink link={0}")]
    void OpenDeepLink(string? link);

    [Says("ConvertShortUrl url={0} typeMark={1}")]
    bool ConvertShortUrl(string? url, string? typeMark);

    [Says("GetConfig key={0}")]
    string? GetConfig(string key, string project);

    [Says("UpdateConfigs")]
    bool UpdateConfigs(string configsJson, string? project);

    [Says("UpdateConfig key = {0}")]
    bool UpdateConfig(string key, string? value, string? project);

    [Says("GetSDkVersion", Otherwise = "")]
    string GetSDKVersion();

    [Says("GetIpByHost", Otherwise = "")]
    string GetIpByHost(string? host);

    [Says("QueryIpByHost")]
    void QueryIpByHost(string? host);

    // The platform's own updates.

    /// <param name="infoJson">An <see cref="OZRIUpdateInitInfo"/>.</param>
    [Says("Start infoJson={0}")]
    bool UpdateStart(string infoJson);

    [Says("Contiue ")]
    bool UpdateContinue();

    [Says("Stop ")]
    bool UpdateStop();

    [Says("GetCurrentAppVersion", Otherwise = "")]
    string GetCurrentAppVersion();

    [Says("GetCurrentResourceVersion", Otherwise = "")]
    string GetCurrentResourceVersion();

    // Reminders.

    [Says("RegisterPush channel={0} account={1}")]
    void RegisterPush(string? channel, string? account);

    [Says("UnregisterPush channel={0}")]
    void UnregisterPush(string? channel);

    [Says("SetTag channel={0} tag={1}")]
    void SetTag(string? channel, string? tag);

    [Says("DeleteTag channel={0} tag={1}")]
    void DeleteTag(string? channel, string? tag);

    [Says("SetAccount channel={0} account={1}")]
    void SetAccount(string? channel, string? account);

    [Says("DeleteAccount channel={0} account={1}")]
    void DeleteAccount(string? channel, string? account);

    [Says("AddLocalNotification channel={0} localNotificationJson={1}")]
    void AddLocalNotification(string? channel, string localNotificationJson);

    [Says("ClearLocalNotifications channel={0}")]
    void ClearLocalNotifications(string? channel);

    // Notices, and what else the platform knows of players and devices.

    [Says("RequestNoticeData region={0} langType={1} extraJson={2}")]
    string? RequestNoticeData(string? region, string? langType, string? extraJson);

    [Says("SetUserProfile gameid={0} openID={1} channelID={3} region={4}")]
    bool SetUserProfile(string? gameId, string? openId, string? token, int channelId, string? region);

    [Says("QueryUserStatus")]
    void QueryUserStatus();

    [Says("SetAdulthood status={0}")]
    void SetAdulthood(int status);

    [Says("SetEUAgreeStatus status={0}")]
    void SetEUAgreeStatus(int status);

    [Says("SendEmail email={0} userName={1}")]
    void SendEmail(string? email, string? userName);

    [Says("CommitBirthday birthday={0}")]
    void CommitBirthday(string? birthday);

    [Says("SetParentCertificateStatus status = {0}")]
    void SetParentCertificateStatus(int status);

    [Says("LaunchCustomerUI {0}")]
    void LaunchCustomerUI(string profileJson);

    [Says("QueryDirTree tree_id={0}")]
    void QueryDirTree(int treeId);

    [Says("QueryDirNode tree_id={0}node_id = {1}")]
    void QueryDirNode(int treeId, int nodeId);

    [Says("RequestIPInfo")]
    void RequestIPInfo();

    [Says("IsDeviceInfoCollectEnable {0}")]
    bool IsDeviceInfoCollectEnable(string deviceInfoName);

    [Says("Invoke channel={0} extendMethodName={1} paramsJson={2}")]
    void ExtendInvoke(string? channel, string? extendMethodName, string? paramsJson);

    // Reports.

    [Says("ReportEvent eventName={0} paramsJson={1} specificChannel={2} extraJson={3}")]
    void ReportEvent(string? eventName, string paramsJson, string? specificChannel, string extraJson);

    [Says("ReportBinary eventName={0} length={2} specificChannel={3}")]
    void ReportBinary(string? eventName, string? data, int length, string? specificChannel);

    [Says("GetInstanceID channel={0}", Otherwise = "")]
    string GetInstanceID(string? channel);

    [Says("LogCrashInfo  level={0} tag={1} log={2}")]
    void LogCrashInfo(int level, string? tag, string? log);

    [Says("SetCrashUserValue  key={0}")]
    void SetCrashUserValue(string? key, string? value);

    [Says("SetCrashUserId userId = {0}")]
    void SetCrashUserId(string? userId);

    [Says("SetCrashCallback")]
    void SetCrashCallback();

    [Says("ReportException, paramsJson = {4}")]
    void ReportException(int type, string? name, string? message, string? stack, string paramsJson);

    [Says("MarkSessionLoad sessionName = {0}")]
    void MarkSessionLoad(string? sessionName);

    [Says("MarkSessionClosed")]
    void MarkSessionClosed();

    [Says("PostFrameTimeInSession deltaSeconds = {0}")]
    void PostFrameTimeInSession(float deltaSeconds);

    [Says("PostNetworkLatencyInSession latencyMs = {0}")]
    void PostNetworkLatencyInSession(int latencyMs);

    [Says("ReportCustomEventStep eventName = {0}, step = {1}, stepName = {2}, result = {3}, errorCode = {4}, paramsJson = {5}")]
    void ReportCustomEventStep(
        string? eventName, uint step, string? stepName, bool result, int errorCode, string? paramsJson);

    [Says("ReportLoginStep step = {0}, stepName = {1}, result = {2}, errorCode = {3}, paramsJson = {4}")]
    void ReportLoginStep(uint step, string? stepName, bool result, int errorCode, string? paramsJson);

    [Says("GetDeviceLevel", Otherwise = -1)]
    int GetDeviceLevel();

    [Says("QueryDeviceLevel")]
    void QueryDeviceLevel();

    [Says("SetDeviceLevel {0}")]
    void SetDeviceLevel(int level);
}

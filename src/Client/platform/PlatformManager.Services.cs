using System.Globalization;
using Engine;
using Tovrin;

namespace Game;

// The platform's services for scripts. Without a platform, they do nothing and never call their callbacks.
public sealed partial class PlatformManager
{
    public string GetPlatformGameId() => PlatformInst.gameId;

    public void Login(string channel, PlatformRetCallback<PlatformLoginData> loginRet) =>
        PlatformInst.LoginModule.Login(channel, loginRet);

    public void AutoLogin(PlatformRetCallback<PlatformLoginData> loginRet) => PlatformInst.LoginModule.AutoLogin(loginRet);

    public void Bind(string channel, Action<int> callback, string permissions, string extraJson) =>
        PlatformInst.LoginModule.Bind(channel, callback, permissions, extraJson);

    public void QueryUserInfo(PlatformRetCallback<PlatformLoginData> queryRet) =>
        PlatformInst.LoginModule.QueryUserInfo(queryRet);

    public void Logout() => PlatformInst.LoginModule.Logout();

    public void ResetGuest() => PlatformInst.LoginModule.ResetGuest();

    public PlatformLoginData? GetLoginInfo() => PlatformInst.LoginModule.GetLoginInfo();

    public string GetFaceImgUrl() => PlatformInst.NoticeModule.GetFaceImgUrl();

    public void OpenWebView(string url) => PlatformInst.WebviewModule.OpenWebView(url);

    /// <summary>On computers, the page opens outside the game, so its position doesn't matter.</summary>
    public void OpenEmbeddedWebView(string url, int top, int bottom, int left, int right) => OpenWebView(url);

    /// <summary>Does nothing, because players close the page themselves.</summary>
    public void CloseEmbeddedWebView() { }

    public void LaunchCustomUI() => PlatformInst.WebviewModule.LaunchCustomUI();

    public bool CommunityIsOpen => PlatformInst.WebviewModule.CommunityIsOpen;

    public void ShowCommunity() => PlatformInst.WebviewModule.ShowCommunity();

    public void CloseCommunity() => PlatformInst.WebviewModule.CloseCommunity();

    public void ReportEvent(string eventName, Dictionary<string, string> paramsDic, string channel) =>
        PlatformInst.ReportModule.reportEvent(eventName, paramsDic, channel);

    public void ReportEvent(string eventName, IReadOnlyList<string>? eventParams) => LuaReportEvent(eventName, "", eventParams);

    /// <param name="eventParams">Alternating names and values.</param>
    public void LuaReportEvent(string eventName, string channel, IReadOnlyList<string>? eventParams)
    {
        eventParams ??= [];
        if (eventParams.Count % 2 != 0)
        {
            Log.Error("KELB事件上报的参数必须是键值对，双数"); // "An event needs pairs of names and values"
            return;
        }
        ReportEvent(eventName, eventParams.Chunk(2).ToDictionary(pair => pair[0], pair => pair[1]), channel);
    }

    /// <summary>Sends an event for statistics to the game server.</summary>
    public void CustomQLog(string eventName, string json) =>
        GNetUtil.SendNetMessage(new Client_Qlog_Record_Ntf { Name = eventName, Data = json }, GGameTcpConnect.Name);

    public void GetIPInfo() => PlatformInst.LBSModule.GetIPInfo();

    public void QueryUserStatus() => PlatformInst.ComplianceModule.QueryUserStatus();

    public void SetAudlthood(ComplianceAgeStatus status) => PlatformInst.ComplianceModule.SetAudlthood(status);

    public void SetBirthday(string birthday) => PlatformInst.ComplianceModule.SetBirthday(birthday);

    public void SetEmail(string email, string userName) => PlatformInst.ComplianceModule.SetEmail(email, userName);

    public void SetUserProfile(string gameId, string userOpenId, string userToken, int userChannelId, string region) =>
        PlatformInst.ComplianceModule.SetUserProfile(gameId, userOpenId, userToken, userChannelId, region);

    public void SetParentCertificateStatus(ComplianceParentCertificateStatus status) =>
        PlatformInst.ComplianceModule.SetParentCertificateStatus(status);

    /// <summary>The latest result of the age and consent checks, or null before the first one.</summary>
    public OZRIComplianceResult? GetComplianceResult() => PlatformInst.ComplianceModule.GetComplianceResult();

    public void ShareText(string text, string channel) => PlatformInst.FriendModule.ShareText(text, channel);

    public void ShareLink(string link, string channel) => PlatformInst.FriendModule.ShareLink(link, channel);

    public void ShareImg(string path, string channel) => PlatformInst.FriendModule.ShareImg(path, channel);

    public void AddLocalNotification(
        int notificationId, long fireTime, int actionType, string actionParam, string title, string content,
        string androidTickerText, string iosActionText, int iosRepeatType, string channel) =>
        PlatformInst.PushModule.AddLocalNotification(
            channel, notificationId, fireTime, actionType, actionParam, title, content, androidTickerText, iosActionText,
            iosRepeatType);

    public void RemoveNotification(string channel) => PlatformInst.PushModule.ClearLocalNotification(channel);

    /// <summary>The shop page with the newest version. Empty if the platform's settings have no shop.</summary>
    public string GetAppShopUrl() => OZRIAPI.GetConfig("APP_SHOP_HOST", "OZRI", "") is { Length: > 0 } host
        ? $"https://{host}/store/apps/details?id={OZRIAPI.GetConfig("APP_PACKAGE", "OZRI", GetPlatformGameId())}"
        : "";

    /// <summary>Requests a check of all files at the next start.</summary>
    public void MarkFix() => SafeFile.Write(Path.Combine(Folders.Persistent, OrcavelSetup.RepairFile), []);

    /// <summary>The version of the program plus the version of its content, number by number.</summary>
    public string GetVersion()
    {
        string[] app = VersionInfo.CurrentApp.Split('.');
        string[] content = VersionInfo.CurrentResources.Split('.');
        return string.Join('.', Enumerable.Range(0, 4).Select(part => NumberAt(app, part) + NumberAt(content, part)));

        static int NumberAt(string[] version, int part) =>
            int.TryParse(version.ElementAtOrDefault(part), NumberStyles.Integer, CultureInfo.InvariantCulture, out int number)
                ? number
                : 0;
    }
}

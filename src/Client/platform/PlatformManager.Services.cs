using System.Globalization;
using Engine;
using Tovrin;

namespace Game;

// What scripts ask of the platform. Without one nothing comes of it, and callbacks are never called.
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

    /// <summary>On a computer it opens beside the game, so it has no place there.</summary>
    public void OpenEmbeddedWebView(string url, int top, int bottom, int left, int right) => OpenWebView(url);

    /// <summary>The player closes it himself.</summary>
    public void CloseEmbeddedWebView() { }

    public void LaunchCustomUI() => PlatformInst.WebviewModule.LaunchCustomUI();

    public bool CommunityIsOpen => PlatformInst.WebviewModule.CommunityIsOpen;

    public void ShowCommunity() => PlatformInst.WebviewModule.ShowCommunity();

    public void CloseCommunity() => PlatformInst.WebviewModule.CloseCommunity();

    public void ReportEvent(string eventName, Dictionary<string, string> paramsDic, string channel) =>
        PlatformInst.ReportModule.reportEvent(eventName, paramsDic, channel);

    public void ReportEvent(string eventName, IReadOnlyList<string>? eventParams) => LuaReportEvent(eventName, "", eventParams);

    /// <param name="eventParams">Names and values in turn.</param>
    public void LuaReportEvent(string eventName, string channel, IReadOnlyList<string>? eventParams)
    {
        eventParams ??= [];
        if (eventParams.Count % 2 != 0)
        {
            GLogManager.Instance.LogError("KELB事件上报的参数必须是键值对，双数");
            return;
        }
        ReportEvent(eventName, eventParams.Chunk(2).ToDictionary(pair => pair[0], pair => pair[1]), channel);
    }

    /// <summary>Tells the game server something about how the game is played.</summary>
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

    /// <summary>The latest answer about what the law lets the player do; none before the first.</summary>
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

    /// <summary>Where players get the newest program; empty when the platform's settings name no shop.</summary>
    public string GetAppShopUrl() => OZRIAPI.GetConfig("APP_SHOP_HOST", "OZRI", "") is { Length: > 0 } host
        ? $"https://{host}/store/apps/details?id={OZRIAPI.GetConfig("APP_PACKAGE", "OZRI", GetPlatformGameId())}"
        : "";

    /// <summary>The launcher looks through all files at the next start.</summary>
    public void MarkFix() => Preferences.Set(OrcavelSetup.Repair, 1);

    /// <summary>The program's version and that of its content, added up part by part.</summary>
    public string GetVersion()
    {
        string[] app = VersionInfo.CurrentApp.Split('.');
        string[] content = VersionInfo.CurrentResources.Split('.');
        return string.Join('.', Enumerable.Range(0, 4).Select(part => Part(app, part) + Part(content, part)));

        static int Part(string[] version, int part) =>
            int.TryParse(version.ElementAtOrDefault(part), NumberStyles.Integer, CultureInfo.InvariantCulture, out int number)
                ? number
                : 0;
    }
}

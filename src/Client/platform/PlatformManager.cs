using Engine;

namespace Game;

/// <summary>Gives access to all services of the platform. Services that the platform doesn't have do nothing.</summary>
[ForScripts]
public sealed partial class PlatformManager : Singleton<PlatformManager>
{
    static readonly string[] onlineNetTypes = ["wifi", "4G", "3G", "2G"];

    string currNetType = GDeviceU3DInterface.UnknownNet;

    bool platformInited;

    public PlatformManager() => Init();

    /// <summary>Creates the platform when the manager is first used. By default, there is none.</summary>
    public static Func<BasePlatform>? Platform { get; set; }

    public BasePlatform PlatformInst { get; private set; } = new();

    /// <summary>0 without a platform, otherwise 1.</summary>
    public int platform { get; set; }

    /// <summary>Whether the player is a tester, who gets prerelease versions.</summary>
    public bool isPreRelease { get; set; }

    /// <summary>The constructor calls this. Further calls do nothing.</summary>
    public void Init()
    {
        if (platformInited)
            return;
        platformInited = true;
        GDeviceU3DInterface.Init();
        if (Platform == null)
            return;
        PlatformInst = Platform();
        PlatformInst.Init();
        platform = 1;
    }

    public void Dispose() => PlatformInst.Dispose();

    public void Update()
    {
        if (PlatformInst.QuarvModule.IsRealModule())
            PlatformInst.QuarvModule.Update();
    }

    public void MarkLevel(string levelName) => PlatformInst.GPMModule.MarkLevelLoad(levelName);

    public void MarkLevelClosed() => PlatformInst.GPMModule.MarkLevelClosed();

    public void PostNetworkLatency(int num) => PlatformInst.GPMModule.PostNetworkLatency(num);

    public void PostFrameTimeInSession(float deltaTime) => PlatformInst.GPMModule.PostFrameTimeInSession(deltaTime);

    public void PostStepEvent(string eventName, uint stepId, string stepName, bool result, int errorCode, string extraJson) =>
        PlatformInst.GPMModule.PostStepEvent(eventName, stepId, stepName, result, errorCode, extraJson);

    public void NoticeReport(
        string noticeGroup, string language, int region, string regionStr, string partition, string extraJson) =>
        PlatformInst.NoticeModule.NoticeReport(noticeGroup, language, region, regionStr, partition, extraJson);

    public List<PlatformNoticeData> LoadNoticeData(NoticeType noticeType) =>
        PlatformInst.NoticeModule.GetAssignTypeNotices(noticeType);

    public void SetCommunityUserData(Dictionary<string, string> userData) =>
        PlatformInst.WebviewModule.CommunitySetUserData(userData);

    /// <summary>Requests the addresses of the game's servers from the platform's directory.</summary>
    /// <param name="callback">Never called without a platform.</param>
    public void RequestQuarvInfo(string openID, Action<List<PlatformQuarvData>?> callback)
    {
        if (PlatformInst.QuarvModule.IsRealModule())
            PlatformInst.QuarvModule.RequestQuarvInfo(openID, callback);
    }

    /// <summary>The type of network connection. Raises <see cref="GameEvents.GameNetDisconnect"/> if the device has gone offline.</summary>
    public string GetNetType()
    {
        string now = GDeviceU3DInterface.GetAPNType();
        if (now == currNetType)
            return now;
        Log.Info($"NetType Changed: {currNetType} --> {now}");
        if (onlineNetTypes.Contains(currNetType) && !onlineNetTypes.Contains(now))
            GameEvents.GameNetDisconnect.Raise();
        return currNetType = now;
    }
}

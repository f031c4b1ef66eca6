using Engine;

namespace Game;

/// <summary>Starts and stops the voice service when scripts report the player's login.</summary>
[ForScripts]
public sealed class OVTManager : Singleton<OVTManager>
{
    const string DemoVersion = "1.0";

    EnginePollHelper? helper;

    /// <summary>The voice service. Set when the game is started.</summary>
    public static IXQFContext Context { get => field ??= NoVoiceService.Create(); set; }

    /// <summary>Whether the service can be started.</summary>
    public bool InitFlag { get; private set; } = true;

    /// <summary>Whether the service was started successfully.</summary>
    public bool InitSucc { get; private set; }

    /// <summary>Whether the player may record messages.</summary>
    public bool Auth { get; private set; }

    public void InitEvent()
    {
        GameEvents.GameLoginEnterLobby.Add(InitOVT);
        GameEvents.OnMessagePanelLogNotify.Add(ShowLog);
    }

    /// <param name="userId">An id other than the current one switches the service to that user.</param>
    public void InitOVT(string? userId)
    {
        userId ??= "";
        if (!InitFlag && userId == UserConfig.GetUserID())
            return;
        (InitFlag, InitSucc, Auth) = (false, false, false);
        Context.SetRegion("SG");
        InitPath();
        UserConfig.SetUserID(userId);
        if (UserConfig.APPID.Length == 0 || userId.Length == 0)
        {
            ShowWarnning("AppInfo||userID不可为空"); // "The app and the user need an id"
            return;
        }
        Context.SetAppVersion(DemoVersion);
        int result = Context.Init(UserConfig.APPID, userId);
        InitSucc = result == 0;
        if (InitSucc)
            result = Context.GetPttCtrl().ApplyPTTAuthbuffer(UserConfig.GetAuthBuffer(UserConfig.APPID, userId, null, UserConfig.AUTHKEY));
        Auth = result == 0;
        if (!Auth && Context is not NoVoiceService)
            Log.Warning($"Voice chat doesn't work: the service returned {result}");
        if (helper == null)
            OfflineVoiceManager.Instance.InitOffLineVioceData();
        if (helper is not { Alive: true })
            helper = EnginePollHelper.CreateEnginePollHelper();
    }

    public void UnInitOVT()
    {
        if (Context.Uninit() == 0)
            (InitFlag, InitSucc, Auth) = (true, false, false);
    }

    /// <summary>The folder for the service's log.</summary>
    public void InitPath() => Context.SetLogPath(Folders.Persistent);

    public void ShowWarnning(string text) => Log.Info(text);

    public void ShowLog(string text) => Log.Info("OVT:" + text);
}

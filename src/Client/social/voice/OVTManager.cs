using Engine;

namespace Game;

/// <summary>Begins and ends the service that carries voices, as soon as scripts say who the player is.</summary>
[ForScripts]
public sealed class OVTManager : Singleton<OVTManager>
{
    bool isPolled;

    /// <summary>Whatever carries the voices.</summary>
    public static IXQFContext Context { get; set; } = new LocalVoice();

    /// <summary>Nothing can be recorded or sent before.</summary>
    public bool InitSucc { get; private set; }

    /// <summary>The player may speak. Whoever the service knows may.</summary>
    public bool Auth => InitSucc;

    public void InitEvent()
    {
        GameEvents.GameLoginEnterLobby.Add(InitOVT);
        GameEvents.OnMessagePanelLogNotify.Add(text => Log.Info("OVT:" + text));
    }

    /// <param name="userId">Another one than before takes his place.</param>
    public void InitOVT(string userId)
    {
        if (userId.Length == 0)
        {
            Log.Warning("AppInfo||userID不可为空");
            return;
        }
        int result = Context.Init(UserConfig.APPID, userId);
        UserConfig.SetUserID(userId);
        InitSucc = result == 0;
        if (!InitSucc)
            Log.Warning($"Voices can't be heard: the service answers {result}");
        if (isPolled)
            return;
        isPolled = true;
        OfflineVoiceManager.Instance.InitOffLineVioceData();
        XTimerManager.Instance.AddTimer(this, () => Context.Poll(), 0, 0);
    }

    public void UnInitOVT()
    {
        Context.Uninit();
        InitSucc = false;
    }
}

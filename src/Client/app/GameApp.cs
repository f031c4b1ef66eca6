using Engine;
using Engine.Display;

namespace Game;

/// <summary>
/// The running game: it owns the managers, starts, updates and ends them in a fixed order, and is the hub on which every
/// game-wide event is raised and heard.
/// </summary>
public sealed partial class GameApp : IGame
{
    const int FrameRate = 30;
    const string QualityPreference = "GameQualityLevel";

    static GameApp? _Intance;

    readonly FrameRateWatch frameRate = new();

    public GameApp() : this(new GameParts()) { }

    public GameApp(IGameParts parts)
    {
        Parts = parts;
        SoundBankManager = parts.NewSoundBankManager();
        BeginnerGuideManager = parts.NewBeginnerGuideManager();
        SystemLockManager = parts.NewSystemLockManager();
        NpcManager = parts.NewNPCManager();
        TriggerManger = parts.NewTriggerManager();
        Log.Info("GameApp()");
    }

    /// <summary>There is none until the host was given its game, which comes before everything else.</summary>
    public static GameApp Instance => _Intance ??= (GCore.Instance?.Game as GameApp)!;

    /// <summary>The start is complete.</summary>
    public static bool bInitialed { get; private set; }

    internal IGameParts Parts { get; }

    public MessagePool MessagePool { get; } = new();

    public MsgRepeatManager MsgRepeatManager { get; } = new();

    public ISoundBankManager SoundBankManager { get; }

    public IBeginnerGuideManager BeginnerGuideManager { get; }

    public ISystemLockManager SystemLockManager { get; }

    public INPCManager NpcManager { get; }

    public ITriggerManager TriggerManger { get; }

    // These come with InitialEnd, when the login service is ready.
    public IUnitManager? UnitManager { get; private set; }

    public GameData GameData { get; private set; } = null!;

    public IUnitUptMgr? UnitUptMgr { get; private set; }

    public GTCPConnectManager? ConnectManager { get; private set; }

    public IEffectManager? EffectManager { get; private set; }

    public IPrefabManager? PrefabManager { get; private set; }

    public ICdManager? CdManager { get; private set; }

    public ILocalAnimatorModule? LocalAnimatorModule { get; private set; }

    public IFairyUtils FairyManager => Parts.FairyUtils;

    public ILanguageManager LanguageManager => Parts.LanguageManager;

    /// <summary>For scripts, which keep their own mark here.</summary>
    public bool IsEnterGameNormal { get; set; }

    /// <summary>Frames a second, as of the last few seconds.</summary>
    public int FPS => frameRate.Estimate;

    /// <summary>Where the game starts when nobody made it before.</summary>
    public static void StartWithDll()
    {
        Log.Info("========StartWithDll======");
        GCore.Instance?.GCoreStart(new GameApp());
    }

    /// <summary>The eight letters that the script texts were enciphered with; whoever builds the content sets them.</summary>
    public static string GetCryptKey() => Preferences.GetText("ScriptTextKey");

    /// <summary>The second half of the start, called when the login service is ready.</summary>
    public void InitialEnd()
    {
        Log.Info("InitialEnd()");
        BeginnerGuideManager.Init();
        UnitManager = Parts.NewUnitManager();
        GameData = new GameData();
        UnitUptMgr = Parts.NewUnitUptMgr();
        LevelManager = null;
        GNetReconnectManager.Instance.Initial();
        ConnectManager = new GTCPConnectManager();
        EffectManager = Parts.NewEffectManager();
        PrefabManager = Parts.NewPrefabManager();
        CdManager = new CdManager();
        LocalAnimatorModule = Parts.NewLocalAnimatorModule();
        TriggerManger.Initial();
        Parts.FairyUtils.Init();
        LoadSoundBank();
        SystemLockManager.Initial();
        NpcManager.Initial();
        Parts.FairyUtils.SetQuality(Preferences.GetInt(QualityPreference, 2));
        Parts.LoadShader("Tovrin/NewUnitShader");
        Screen.TargetFrameRate = FrameRate;
        bInitialed = true;
        Log.Info("InitialEnd() end");
    }

    protected internal override void OnInitialBegin()
    {
        Log.Info("OnInitialBegin() begin");
        var host = GCore.Instance!;
        Parts.PlatformManager.PostStepEvent("Login", 3, "UI_updated", result: true, errorCode: 0, extraJson: "{}");
        Parts.SetupResources(host);
        Parts.AddInputModule(host);
        GNetManager.Instance.Initial();
        Parts.InitTasks();
        Parts.InitGuild();
        Parts.InitVoice();
        Parts.FairyUtils.BeforeInit();
        Parts.InitBytesReader();
        LowMemoryManager.Start(2);
        Log.Info("OnInitialBegin() end");
    }

    protected internal override void OnInitialEnd()
    {
        Parts.LanguageManager.InitGameLanguage();
        Parts.ServerManager.InitServerManager();
    }

    protected internal override void OnUpdate()
    {
        Parts.PlatformManager.PostFrameTimeInSession(Clock.UnscaledFrameTime);
        if (frameRate.Count(Clock.UnscaledFrameTime))
            ApplyQualityAgain();
        if (Keys.WentDown(Key.Escape))
            DispatchEvent(GameMessage.Android_Back_Btn);
        if (Parts.FairyUtils.Paused)
            return;
        try
        {
            if (UnitManager is { PlayerIsThere: true })
                UpdateWorld();
            UpdateAlways();
        }
        catch (Exception e)
        {
            Log.Error("OnUpdate Exception:\n" + e);
        }
    }

    protected internal override void OnLateUpdate()
    {
        if (Parts.FairyUtils.Paused)
            return;
        try
        {
            if (UnitManager is { PlayerIsThere: true })
                UnitManager.LateUpdate();
            Parts.JAnimLoader.UpdateLife();
        }
        catch (Exception e)
        {
            GLogManager.Instance.LogError("OnLateUpdate Exception:\n" + e);
        }
    }

    protected internal override void OnDestroy()
    {
        Parts.FairyUtils.Destroy();
        LowMemoryManager.OnDestory();
        EffectManager?.Destroy();
        PrefabManager?.Destroy();
        GNetReconnectManager.Instance.OnDestroy();
        ConnectManager?.CloseAllConnect();
        TcpLink.AwaitGoodbyes();
    }

    void UpdateWorld()
    {
        MessagePool.Update();
        UnitManager!.Update();
        EffectManager?.Update();
        LevelManager?.Update();
        CdManager?.Update();
        TriggerManger.Update();
        BeginnerGuideManager.Update();
        LocalAnimatorModule?.Update();
    }

    void UpdateAlways()
    {
        XTimerManager.Instance.Update();
        Parts.UpdateInteraction();
        Parts.UpdatePlayerDeath();
        if (Parts.FairyUtils.Inited)
            Parts.FairyUtils.Update();
        Parts.UpdateSound();
        GNetReconnectManager.Instance.Update();
        Parts.ServerManager.Update();
        UnitUptMgr?.OnUpdate();
        SystemLockManager.Update();
        Parts.UpdateStory();
        ConnectManager?.Update();
        Parts.UpdateSquaredUnits();
        Parts.UpdateEvents();
        Parts.PlatformManager.Update();
    }

    void LoadSoundBank()
    {
        Log.Info("LoadSoundBank() begin");
        SoundBankManager.addBank("music_brazmoria_fight_1");
        SoundBankManager.addBank("mirskavell_music_frontend");
        SoundBankManager.addBank("MasterBank.strings");
        SoundBankManager.addBank("MasterBank");
        SoundBankManager.StartLoad();
        Log.Info("LoadSoundBank() end");
    }

    /// <summary>The machine is slow: what the player chose is set anew, and kept for the next start.</summary>
    void ApplyQualityAgain()
    {
        int level = Math.Max(Parts.FairyUtils.mQuality, 0);
        Parts.FairyUtils.SetQuality(level);
        Preferences.Set(QualityPreference, level);
    }
}

using System.Reflection;
using Engine;
using Engine.Display;
using SquaredUnits;

namespace Game;

/// <summary>
/// The running game. It creates, starts, updates and destroys the managers in a fixed order. Game-wide events are also raised here.
/// </summary>
[ForScripts]
public sealed partial class GameApp : IGame
{
    const int FrameRate = 30;
    const string QualityPreference = "GameQualityLevel";

    static GameApp? instance;

    /// <summary>Updates that only run while the player is in a world.</summary>
    static readonly Action<GameApp>[] worldUpdates =
    [
        static game => game.MessagePool.Update(),
        static game => game.UnitManager.Update(),
        static _ => PlayerRangeTechMgr.Instance.OnUpdate(),
        static game => game.UnitUptMgr.OnUpdate(),
        static game => game.EffectManager.Update(),
        static game => game.LevelManager?.Update(),
        static game => game.CdManager.Update(),
        static game => game.LocalAnimatorModule.Update(),
        static game => game.TriggerManger.Update(),
        static game => game.BeginnerGuideManager.Update(),
    ];

    static readonly Action<GameApp>[] generalUpdates =
    [
        static _ => XUIKeyboardHelper.Update(),
        static _ => XTimerManager.Instance.Update(),
        static game => game.InteractionManager.Update(),
        static game => game.PlayerDeathManager.Update(),
        static game => game.FairyManager.Update(),
        static _ => SoundManager.Instance.Update(),
        static _ => GNetReconnectManager.Instance.Update(),
        static _ => ServerManager.Instance.Update(),
        static game => game.ConnectManager.Update(),
        static _ => SquaredUnitManager.Instance.OnUpdate(),
        static game => game.StoryManager.Update(),
        static game => game.EventManager.Update(),
        static _ => PlatformManager.Instance.Update(),
    ];

    /// <summary>The properties with the game's own managers that have data about the player. Others are singletons.</summary>
    static readonly PropertyInfo[] playerManagers =
        [.. typeof(GameApp).GetProperties().Where(static property => property.PropertyType.IsAssignableTo(typeof(ILogout)))];

    readonly FrameRateWatch frameRate = new();

    static GameApp()
    {
        var levels = Game.LevelManager.sLevelManagerLst;
        levels[LevelTypeE.home] = static () => new HomeLevelManager();
        levels[LevelTypeE.npcHome] = static () => new NpcHomeLevelManager();
        levels[LevelTypeE.roguelike] = static () => new RogueLikeLevelManager();
        levels[LevelTypeE.roguelikeCamp] = static () => new RogueLikeCamLevelpManager();
        Tovrin.Common_Item.MakeActions = static () => new InventoryItemActions();
    }

    public GameApp()
    {
        ConnectManager = new GTCPConnectManager(this);
        Log.Info("GameApp()");
    }

    /// <summary>Null until the host has created the game. This happens before all other code of the game runs.</summary>
    public static GameApp Instance => instance ??= (GCore.Instance?.Game as GameApp)!;

    /// <summary>Whether the start is complete.</summary>
    public static bool bInitialed { get; set; }

    /// <summary>
    /// The container of all singletons. The game shares it with the launcher. A new container starts with new singletons.
    /// </summary>
    public Singletons Singletons
    {
        get => Singletons.Current;
        set => Singletons.Current = value;
    }

    /// <summary>Null before <see cref="InitialEnd"/>.</summary>
    public GameData GameData { get; private set; } = null!;

    public GTCPConnectManager ConnectManager { get; }

    public EffectManager EffectManager { get; } = new();

    public PrefabManager PrefabManager { get; } = new();

    public CdManager CdManager { get; } = new();

    public LocalAnimatorModule LocalAnimatorModule { get; } = new();

    public SoundBankManager SoundBankManager { get; } = new();

    public InteractionManager InteractionManager { get; } = new();

    public PlayerDeathManager PlayerDeathManager { get; } = new();

    public UnitUptMgr UnitUptMgr { get; set; } = new();

    public NPCManager NpcManager { get; } = new();

    public EventManager EventManager { get; } = new();

    /// <summary>Scripts use this spelling.</summary>
    public TriggerManager TriggerManger { get; } = new();

    public SystemLockManager SystemLockManager { get; } = new();

    public BeginnerGuideManager BeginnerGuideManager { get; } = new();

    public CameraGuide CameraGuide { get; } = new();

    public MessagePool MessagePool { get; } = new();

    public MsgRepeatManager MsgRepeatManager { get; } = new();

    /// <summary>Only used by scripts.</summary>
    public bool IsEnterGameNormal { get; set; }

    /// <summary>Returns the graphics quality until the player chooses one.</summary>
    public Func<int> FirstQuality { get; init; } = static () => 2;

    /// <summary>The time of the latest call of <see cref="printCostTime"/>, in steps of 100 ns.</summary>
    public long lastTime { get; private set; }

    /// <summary>The frame rate of the last few seconds.</summary>
    public int FPS => frameRate.Estimate;

    /// <summary>Creates and starts the game.</summary>
    public static void StartWithDll()
    {
        Log.Info("========StartWithDll======");
        GCore.Instance?.GCoreStart(new GameApp());
    }

    /// <summary>The key for encrypted script texts, with eight letters. It is set in the build.</summary>
    public static string GetCryptKey() => AppContext.GetData("ScriptTextKey") as string ?? "";

    protected internal override void OnInitialBegin()
    {
        Log.Info("OnInitialBegin() begin");
        PlatformManager.Instance.PostStepEvent("Login", stepId: 3, "UI_updated", result: true, errorCode: 0, extraJson: "{}");
        RM.GetInstance().Setup(GCore.Instance!);
        GCore.Instance!.AddModule(new InputModel());
        GNetManager.Instance.Initial();
        FairyManager.BeforeInit();

        // Managers are notified about quests and worlds in this order, so each must be after those that it depends on.
        TaskManager.Init();
        StoryManager.Initial();
        EventManager.Initial();
        NpcManager.Initial();
        InteractionManager.Initial();
        TriggerManger.Initial();
        CameraGuide.Initial();
        OVTManager.Instance.InitEvent();
        BytesReader.Init();
        LowMemoryManager.Start(target: 2);
        Log.Info("OnInitialBegin() end");
    }

    /// <summary>Starts <see cref="ServerManager"/>, which then calls <see cref="InitialEnd"/>.</summary>
    protected internal override void OnInitialEnd()
    {
        LanguageManager.Instance.InitGameLanguage();
        GameEvents.PlayerSettingsChanged.Add(ApplySettings);
        ServerManager.Instance.InitServerManager();
    }

    /// <summary>The last part of the start. It also starts the scripts.</summary>
    public void InitialEnd()
    {
        Log.Info("InitialEnd()");
        GameData = new GameData();
        GameEvents.LevelMsg_LoadSceneComplete.Add(() => GameData.SettingData.SendPendingChanges());
        GNetReconnectManager.Instance.Initial();
        FairyManager.Init();
        SystemLockManager.Initial();
        LoadSoundBank();
        Game.LevelManager.ReadAhead();
        ApplySavedQuality();
        ShaderConst.Instance.LoadShader("Tovrin/NewUnitShader");
        Screen.TargetFrameRate = FrameRate;
        bInitialed = true;
        NetworkLog.Instance.RegisterLog();
        Log.Info("InitialEnd() end");
    }

    protected internal override void OnUpdate()
    {
        PlatformManager.Instance.PostFrameTimeInSession(Clock.UnscaledFrameTime);
        if (frameRate.Count(Clock.UnscaledFrameTime))
            ApplyQualityAgain();
        if (Keys.WentDown(Key.Escape))
            GameEvents.Android_Back_Btn.Raise();
        if (FairyManager.Paused)
            return;
        if (UnitManager.HasPlayer)
            Run(worldUpdates);
        Run(generalUpdates);
    }

    protected internal override void OnLateUpdate()
    {
        if (FairyManager.Paused)
            return;
        try
        {
            if (UnitManager.HasPlayer)
                UnitManager.LateUpdate();
            JAnimLoader.UpdateLife();
        }
        catch (Exception e)
        {
            Log.Error("OnLateUpdate Exception:\n" + e);
        }
    }

    protected internal override void OnDestroy()
    {
        FairyManager.Destroy();
        LowMemoryManager.OnDestory();
        EffectManager.Destroy();
        PrefabManager.Destroy();
        GNetReconnectManager.Instance.OnDestroy();
        FriendsManager.GetInstance().OnLogoutClean();
        ConnectManager.CloseAllConnect();
        ChatManager.GetInstance().Logout();
        TcpLink.AwaitClosing();
        BytesReader.Destroy();
    }

    /// <summary>If one step fails, the others still run.</summary>
    void Run(Action<GameApp>[] steps)
    {
        foreach (var step in steps)
        {
            try
            {
                step(this);
            }
            catch (Exception e)
            {
                Log.Error("OnUpdate Exception:\n" + e);
            }
        }
    }

    /// <summary>
    /// Clears the data of all managers that implement <see cref="ILogout"/>. Called at logout, and before a character enters the game, so
    /// that players never see each other's data.
    /// </summary>
    public void ForgetPlayer()
    {
        var ownManagers = playerManagers.Select(property => (ILogout)property.GetValue(this)!);
        foreach (var manager in ownManagers.Concat(Singletons.All<ILogout>()))
        {
            try
            {
                manager.OnLogoutClean();
            }
            catch (Exception e)
            {
                Log.Error("The data of the former player can't be cleared", e);
            }
        }
    }

    /// <summary>For scripts that measure the start: saves the time in <see cref="lastTime"/>.</summary>
    public void printCostTime(string label) => lastTime = Clock.Now.Ticks;

    public void LoadSoundBank()
    {
        Log.Info("LoadSoundBank() begin");
        SoundBankManager.addBank("music_brazmoria_fight_1");
        SoundBankManager.addBank("mirskavell_music_frontend");
        SoundBankManager.addBank("MasterBank.strings");
        SoundBankManager.addBank("MasterBank");
        SoundBankManager.StartLoad();
        Log.Info("LoadSoundBank() end");
    }

    void ApplySettings()
    {
        LanguageManager.Instance.InitGameLanguage();
        SoundManager.Instance.ApplySavedVolumes();
        ApplySavedQuality();
    }

    void ApplySavedQuality() =>
        FairyManager.SetQuality(Preferences.Has(QualityPreference) ? Preferences.GetInt(QualityPreference) : FirstQuality());

    /// <summary>Called when the game runs slowly. Applies the current quality again, and saves it for the next start.</summary>
    void ApplyQualityAgain()
    {
        int level = Math.Max(FairyManager.mQuality, 0);
        FairyManager.SetQuality(level);
        Preferences.Set(QualityPreference, level);
    }
}

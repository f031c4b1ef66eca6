using Engine;
using Engine.Display;
using SquaredUnits;

namespace Game;

/// <summary>
/// The running game: it makes the managers, starts, updates and ends them in a fixed order, and is the hub on which every
/// game-wide event is raised and heard.
/// </summary>
[ForScripts]
public sealed partial class GameApp : IGame
{
    const int FrameRate = 30;
    const string QualityPreference = "GameQualityLevel";

    static GameApp? intance;

    /// <summary>What moves only while the player is in the world.</summary>
    static readonly Action<GameApp>[] inTheWorld =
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

    static readonly Action<GameApp>[] always =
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

    /// <summary>All that knows something of the player who is logged in.</summary>
    static readonly Func<GameApp, ILogout>[] ofThePlayer =
    [
        static game => game.GameData,
        static game => game.StoryManager,
        static game => game.TaskManager,
        static game => game.EventManager,
        static game => game.CdManager,
        static game => game.MsgRepeatManager,
        static game => game.NpcManager,
        static _ => ChatManager.GetInstance(),
        static _ => FriendsManager.GetInstance(),
        static _ => MailManager.Instance,
        static _ => GuildManager.Instance,
        static _ => HomeVisitorManager.Instance,
        static _ => FunctionStateTipManager.Instance,
        static _ => SignInManager.Instance,
        static _ => ChatVoiceManager.Instance,
        static _ => PhotoShootManager.Instance,
    ];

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

    /// <summary>There is none until the host was given its game, which comes before everything else.</summary>
    public static GameApp Instance => intance ??= (GCore.Instance?.Game as GameApp)!;

    /// <summary>The start is complete.</summary>
    public static bool bInitialed { get; private set; }

    /// <summary>Whatever there is one of. What the launcher has made goes on; another store begins all anew.</summary>
    public Singletons Singletons
    {
        get => Singletons.Current;
        set => Singletons.Current = value;
    }

    /// <summary>There from <see cref="InitialEnd"/> on.</summary>
    public GameData GameData { get; private set; } = null!;

    public GTCPConnectManager ConnectManager { get; }

    public EffectManager EffectManager { get; } = new();

    public PrefabManager PrefabManager { get; } = new();

    public CdManager CdManager { get; } = new();

    public LocalAnimatorModule LocalAnimatorModule { get; } = new();

    public SoundBankManager SoundBankManager { get; } = new();

    public InteractionManager InteractionManager { get; } = new();

    public PlayerDeathManager PlayerDeathManager { get; } = new();

    public UnitUptMgr UnitUptMgr { get; } = new();

    public NPCManager NpcManager { get; } = new();

    public EventManager EventManager { get; } = new();

    /// <summary>Spelled as scripts know it.</summary>
    public TriggerManager TriggerManger { get; } = new();

    public SystemLockManager SystemLockManager { get; } = new();

    public BeginnerGuideManager BeginnerGuideManager { get; } = new();

    public CameraGuide CameraGuide { get; } = new();

    public MessagePool MessagePool { get; } = new();

    public MsgRepeatManager MsgRepeatManager { get; } = new();

    /// <summary>For scripts, which keep their own mark here.</summary>
    public bool IsEnterGameNormal { get; set; }

    /// <summary>Says how good the game looks until the player has chosen.</summary>
    public Func<int> FirstQuality { get; init; } = static () => 2;

    /// <summary>In steps of 100 ns.</summary>
    public long lastTime { get; private set; }

    /// <summary>Frames a second, as of the last few seconds.</summary>
    public int FPS => frameRate.Estimate;

    /// <summary>Where the game starts when nobody made it before.</summary>
    public static void StartWithDll()
    {
        Log.Info("========StartWithDll======");
        GCore.Instance?.GCoreStart(new GameApp());
    }

    /// <summary>The eight letters that the script texts were enciphered with, as the program's build was told.</summary>
    public static string GetCryptKey() => AppContext.GetData("ScriptTextKey") as string ?? "";

    protected internal override void OnInitialBegin()
    {
        Log.Info("OnInitialBegin() begin");
        PlatformManager.Instance.PostStepEvent("Login", 3, "UI_updated", result: true, errorCode: 0, extraJson: "{}");
        RM.GetInstance().Setup(GCore.Instance!);
        GCore.Instance!.AddModule(new InputModel());
        GNetManager.Instance.Initial();
        FairyManager.BeforeInit();

        // Each hears of tasks and worlds after those that it asks about them.
        TaskManager.Init();
        StoryManager.Initial();
        EventManager.Initial();
        NpcManager.Initial();
        InteractionManager.Initial();
        TriggerManger.Initial();
        CameraGuide.Initial();
        OVTManager.Instance.InitEvent();
        BytesReader.Init();
        LowMemoryManager.Start(2);
        Log.Info("OnInitialBegin() end");
    }

    /// <summary>The login service goes on with <see cref="InitialEnd"/> when it is ready.</summary>
    protected internal override void OnInitialEnd()
    {
        LanguageManager.Instance.InitGameLanguage();
        ServerManager.Instance.InitServerManager();
    }

    /// <summary>The last part of the start. From the windows on there are scripts.</summary>
    public void InitialEnd()
    {
        Log.Info("InitialEnd()");
        GameData = new GameData();
        GNetReconnectManager.Instance.Initial();
        FairyManager.Init();
        SystemLockManager.Initial();
        LoadSoundBank();
        Game.LevelManager.ReadAhead();
        FairyManager.SetQuality(Preferences.Has(QualityPreference) ? Preferences.GetInt(QualityPreference) : FirstQuality());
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
        if (UnitManager.PlayerIsThere)
            Run(inTheWorld);
        Run(always);
    }

    protected internal override void OnLateUpdate()
    {
        if (FairyManager.Paused)
            return;
        try
        {
            if (UnitManager.PlayerIsThere)
                UnitManager.LateUpdate();
            JAnimLoader.UpdateLife();
        }
        catch (Exception e)
        {
            GLogManager.Instance.LogError("OnLateUpdate Exception:\n" + e);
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

    /// <summary>One that fails doesn't keep the others from their work.</summary>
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

    /// <summary>At logout, and before a role enters: nobody sees what belongs to another.</summary>
    public void ForgetPlayer()
    {
        foreach (var knows in ofThePlayer)
        {
            try
            {
                knows(this).OnLogoutClean();
            }
            catch (Exception e)
            {
                Log.Error("Something still knows the former player", e);
            }
        }
    }

    /// <summary>For scripts that time the start: notes the time in <see cref="lastTime"/>.</summary>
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

    /// <summary>The machine is slow: what the player chose is set anew, and kept for the next start.</summary>
    void ApplyQualityAgain()
    {
        int level = Math.Max(FairyManager.mQuality, 0);
        FairyManager.SetQuality(level);
        Preferences.Set(QualityPreference, level);
    }
}

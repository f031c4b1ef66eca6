/*
 * Runs the game with recorded managers and checks the order of its start, its frames and the steps
 * into a level. Start passes a GameApp with the test's windows, units and level to GCore, and
 * Frame then advances it once. The managers add their calls to Recorder, which the tests compare
 * as one line of text. Recorder.Actions runs code inside such a call, and Recorder.Results
 * supplies what it returns. The fields are static because the tests are static functions.
 */
using System.Collections;
using System.Numerics;
using Engine;
using Tovrin;

namespace Game.Tests;

public sealed class GameAppTests
{
    static readonly TestUnits units = new();
    static readonly Windows windows = new();

    /// <summary>
    /// Read anew whenever a level is created, so a test can set it to null after the start.
    /// </summary>
    static ILevelManager? level = Recorder.Of<ILevelManager>();

    [Fact]
    public void Scripts_StartAfterTheManagers() => FreshClient.Run(static () =>
    {
        // The checks run inside the recorded calls, because the state at that moment counts. They
        // have to be registered before Start.
        Recorder.Actions["windows.BeforeInit"] = () => Assert.Contains(GNetManager.Instance, GCore.Instance!.ModuleLst);
        Recorder.Actions["windows.Init"] = () =>
        {
            Assert.False(GameApp.bInitialed);
            Assert.NotEqual("", ServerManager.Instance.strLobbyURL);
        };
        Assert.Equal("windows.BeforeInit windows.Init windows.SetQuality windows.Update", Start());
        Assert.True(GameApp.bInitialed);
    });

    [Fact]
    public void Frame_UpdatesTheWorldOnlyWithAPlayer() => FreshClient.Run(static () =>
    {
        Start();
        units.Updated = () => Recorder.Calls.Add("units");
        // The message that was pushed last is raised first.
        GameApp.Instance.MessagePool.Push("first");
        GameApp.Instance.MessagePool.Push("second");
        GameApp.Instance.AddEventListener("first", _ => Recorder.Calls.Add("first"));
        GameApp.Instance.AddEventListener("second", _ => Recorder.Calls.Add("second"));
        // Without a player, neither the units nor the messages get their turn. The messages must
        // stay in the pool for the next check.
        Assert.Equal("windows.Update", Frame());

        units.PlayerAt = Vector3.Zero;
        Assert.Equal("second first units windows.Update", Frame());

        windows.Stopped = true;
        // Paused windows stop the whole frame, although there is a player.
        Assert.Equal("", Frame());

        GCore.Instance!.Object.DestroyNow();
        Assert.Equal("windows.Destroy", Recorder.Take());
    });

    [Fact]
    public void FailingManager_DoesNotStopTheOthers() => FreshClient.Run(static () =>
    {
        Start();
        units.PlayerAt = Vector3.Zero;
        units.Updated = () => throw new InvalidOperationException("expected by the test");
        // Record notes the call before it runs the action, so "windows.Update" appears in the list
        // although it fails.
        Recorder.Actions["windows.Update"] = units.Updated;
        var timers = XTimerManager.Instance;
        var owner = new object();
        timers.AddUpdate(owner, _ => throw new InvalidOperationException("expected by the test"));
        // Added after the failing handler, to show that the loop goes on behind it. The timers
        // below are arranged in the same way.
        timers.AddUpdate(owner, _ => Recorder.Calls.Add("handler"));
        timers.AddTimer(owner, () => throw new InvalidOperationException("expected by the test"), 0);
        timers.AddTimer(owner, () => Recorder.Calls.Add("timer"), 0);
        GameApp.Instance.CdManager.SetCd(1, 0.01f, type: 1);
        units.UnitLst.Add(null!); // This fails at the end of the frame.
        Assert.Equal("handler timer windows.Update", Frame());
        // The cooldown of 0.01 seconds is over after a frame of 0.03, so the failures around it
        // didn't keep it from being updated.
        Assert.Equal(0, GameApp.Instance.CdManager.GetRemainCd(1, type: 1));
        // One error each from the handler, the timer, the units, the windows and the null unit.
        Assert.Equal(5, Headless.Errors.Length);
        // A timer runs once, a handler in every frame. The failure before it must not have removed
        // it.
        Assert.Equal("handler windows.Update", Frame());
    });

    [Fact]
    public void IdleFrame_AllocatesNothing() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        // Start isn't used here, because recording the calls would itself allocate memory.
        GCore.Instance!.GCoreStart(new GameApp());

        // The network type is detected in the first second, which allocates memory.
        for (int i = 0; i < 150; i++)
            Headless.Frame(0.01);
        // The 150 frames before took 1.5 seconds, so the work of the first second is done.
        Assert.Equal(0, Headless.AllocatedBy(frames: 100, seconds: 0.01));
    });

    [Fact]
    public void LowFrameRate_SavesTheCurrentQuality() => FreshClient.Run(static () =>
    {
        Start();
        windows.SetQuality(1);
        // The frame rate is counted over five seconds. Until then, it is assumed to be 30.
        Assert.Equal(30, GameApp.Instance.FPS);
        Frame(0.6); // Frames of more than half a second don't count.
        for (int i = 0; i < 199; i++)
            Frame(5.01 / 199);
        // 199 frames in 5.01 seconds are 39.7 per second, and the fraction is dropped. This is
        // fast enough, so nothing is saved.
        Assert.Equal(39, GameApp.Instance.FPS);
        Assert.False(Preferences.Has("GameQualityLevel"));
        for (int i = 0; i < 65; i++)
            Frame(0.08);
        // Frames of 0.08 seconds give 12.5 per second, and 65 of them take 5.2 seconds, enough to
        // complete another count.
        Assert.Equal(12, GameApp.Instance.FPS);
        Assert.Equal(1, Preferences.GetInt("GameQualityLevel"));
    });

    [Fact]
    public void Level_IsEnteredStepByStep() => FreshClient.Run(static () =>
    {
        Start();
        Recorder.Results["ILevelManager.LoadLevel"] = () => Steps("load");
        Recorder.Results["ILevelManager.LoadSceneComplete"] = () => Steps("complete");
        GameApp.Instance.GameData.CurLevelData.CurPlayModel = WorldType.WorldCave;
        GameApp.Instance.AddEventListener(GameMessage.LevelMsg_LoadSceneComplete, _ => Recorder.Calls.Add("ready"));
        GameApp.isSyncLoading = true;
        GameApp.Instance.EnterLevel(LevelTypeE.home, () => Recorder.Calls.Add("entered"));
        // The first step already runs within EnterLevel, up to its first yield. Each later step
        // needs a frame.
        Assert.Equal("ILevelManager.LoadLevel load", Recorder.Take());
        Assert.Equal("ILevelManager.LoadSceneComplete complete", LevelFrame());
        Assert.Equal("entered windows.SetQuality", LevelFrame());
        // The level isn't ready without a player, however many frames pass. The loading state must
        // last as long.
        for (int i = 0; i < 10; i++)
            Assert.Equal("", LevelFrame());
        units.PlayerAt = Vector3.Zero;
        Assert.True(GameApp.isSyncLoading);
        Assert.Equal("ready", LevelFrame());
        Assert.False(GameApp.isSyncLoading);

        // BInLevel depends on this answer of the level.
        Recorder.Results["ILevelManager.LevelLoadCompleted"] = () => true;
        Assert.True(GameApp.Instance.BInLevel);
        GameApp.Instance.ExitLevel();
        Assert.False(GameApp.Instance.BInLevel);
        Assert.Equal("ILevelManager.DestroyLevel", Recorder.Take());
        // The level is already gone, so leaving again must not destroy it a second time.
        GameApp.Instance.ExitLevel();
        Assert.Equal("", Recorder.Take());
    });

    [Fact]
    public void StoppedEntry_DoesNotAffectTheNextLevel() => FreshClient.Run(static () =>
    {
        Start();
        var game = GameApp.Instance;
        Recorder.Results["ILevelManager.LoadLevel"] = () => Steps("load");
        // The failure comes in the second step. It must end the loading state, or the game would
        // appear to load forever.
        Recorder.Actions["ILevelManager.LoadSceneComplete"] = () => throw new InvalidOperationException("expected by the test");
        GameApp.isSyncLoading = true;
        game.EnterLevel(LevelTypeE.home, completeCB: null);
        LevelFrame();
        Assert.False(GameApp.isSyncLoading);

        // Otherwise the entries below would fail in the same step.
        Recorder.Actions.Clear();

        // If another level is entered while the first one is loading, only the second one is completed.
        Recorder.Results["ILevelManager.LoadSceneComplete"] = () => Steps("complete");
        GameApp.isSyncLoading = true;
        game.EnterLevel(LevelTypeE.home, () => Recorder.Calls.Add("first"));
        game.EnterLevel(LevelTypeE.common, () => Recorder.Calls.Add("second"));
        LevelFrame();
        Assert.Equal("second windows.SetQuality", LevelFrame());
        // The callback has been called, but without a player the loading isn't over. Stopping the
        // entry must end it too.
        Assert.True(GameApp.isSyncLoading);
        game.StopEnterLevel();
        Assert.False(GameApp.isSyncLoading);

        // The callback of one level can enter the next one.
        units.PlayerAt = Vector3.Zero;
        int ready = 0;
        game.GameData.CurLevelData.CurPlayModel = WorldType.WorldCave;
        game.AddEventListener(GameMessage.LevelMsg_LoadSceneComplete, _ => ready++);
        // The first entry is still running when its callback replaces it. If it went on
        // afterwards, the message would be raised twice.
        game.EnterLevel(LevelTypeE.home, () =>
        {
            game.ExitLevel();
            game.EnterLevel(LevelTypeE.common, () => Recorder.Calls.Add("next"));
        });
        for (int i = 0; i < 20; i++)
            Frame();
        Assert.Equal(1, ready);

        // There is no level of this type.
        level = null;
        GameApp.isSyncLoading = true;
        // NewLevel gives null, so the entry must end at once, without waiting for a frame.
        game.EnterLevel(LevelTypeE.empty, completeCB: null);
        Assert.False(GameApp.isSyncLoading);
    });

    [Fact]
    public void PropertyListener_IsNotifiedForOneUnitOrAll() => FreshClient.Run(static () =>
    {
        Start();
        var game = GameApp.Instance;
        void One(GEvent e) => Recorder.Calls.Add("one " + e.Data);
        void All(GEvent e) => Recorder.Calls.Add("all " + e.Data);
        game.AddOnePropChangeEventWithData(ValueType.PropHealthCurrent, One, 5);
        // The id 0 stands for all units.
        game.AddOnePropChangeEventWithData(ValueType.PropHealthCurrent, All, 0);
        game.DispatchOnePropChangeEvent(5, ValueType.PropHealthCurrent, "a");
        game.DispatchOnePropChangeEvent(uint.MaxValue, ValueType.PropHealthCurrent, "b");
        game.DispatchOnePropChangeEvent(5, ValueType.PropHealthMax, "c");
        // Unit 5 reaches both listeners, the other id only the one for all. Nobody listens to the
        // third property.
        Assert.Equal("one a all a all b", Recorder.Take());
        Assert.Equal("OneProMsg_5_PropHealthCurrent", game.MakeOnePropMsgKey(5, ValueType.PropHealthCurrent));

        game.AddOneRelyChangeEventWithData(_ => Recorder.Calls.Add("rely"), 42);
        game.DispatchOneRelyChangeEvent(new Server_Rely_Change { ObjId = 42 });
        // The listener uses the finished name, so the test also fixes how type and id are joined
        // in it.
        game.AddEventListener("BuffMsgDelete_7", _ => Recorder.Calls.Add("buff"));
        game.DispatchBuffChangeEvent(GameApp.BuffType.Delete, 7, new buff_info());
        Assert.Equal("rely buff", Recorder.Take());
    });

    /// <summary>
    /// The name is recorded when the step begins to run, not when it is created. The yield makes it
    /// last until the next frame.
    /// </summary>
    static IEnumerator Steps(string name)
    {
        Recorder.Calls.Add(name);
        yield return null;
    }

    /// <summary>Starts the game, and returns the recorded calls.</summary>
    static string Start()
    {
        Headless.Prepare();
        // The managers are set before GCoreStart, since their BeforeInit and Init are called
        // during the start.
        GCore.Instance!.GCoreStart(new GameApp
        {
            FairyManager = windows, UnitManager = units, NewLevel = _ => level,
        });
        Headless.Frame();
        return Recorder.Take();
    }

    static string Frame(double seconds = 0.03)
    {
        // Drops what was recorded between the frames, so the result holds the calls of this frame
        // only.
        Recorder.Calls.Clear();
        Headless.Frame(seconds);
        return Recorder.Take();
    }

    /// <summary>Runs a frame, and returns the recorded calls except those of every frame.</summary>
    static string LevelFrame() => Frame().Replace("ILevelManager.Update", "").Replace("windows.Update", "").Trim();

    sealed class Windows : FairyUtils
    {
        public bool Stopped { get; set; }

        public override bool Paused => Stopped;

        public override void BeforeInit() => Record(nameof(BeforeInit));

        public override void Init() => Record(nameof(Init));

        public override void Update() => Record(nameof(Update));

        public override void Destroy() => Record(nameof(Destroy));

        public override void SetQuality(int level)
        {
            // The base method isn't called, so the level has to be stored here for the code that
            // saves the quality.
            mQuality = level;
            Record(nameof(SetQuality));
        }

        /// <summary>
        /// Notes the call first and then runs the test's action, if there is one. An exception from
        /// the action reaches the game as if the manager had failed.
        /// </summary>
        static void Record(string name)
        {
            Recorder.Calls.Add("windows." + name);
            Recorder.Actions.GetValueOrDefault("windows." + name)?.Invoke();
        }
    }
}

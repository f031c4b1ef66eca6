/*
 * Tests the game as a whole by the calls it makes to its managers. Start runs the game with
 * recording parts up to its first frame, and Recorder lists each call by name. A test sets
 * Recorder.Answers to choose what a manager returns and Recorder.Actions to do something during a
 * call, then compares the list with the expected one. Frame returns the calls of one frame, and
 * LevelFrame leaves out those that an ordinary frame makes, so that the steps of entering a level
 * stand out.
 */
using System.Collections;
using Engine;
using Engine.Scenes;
using Tovrin;

namespace Game.Tests;

public sealed class GameAppTests
{
    /// <summary>
    /// These calls come in each frame that is neither paused nor cut short by an exception, with or
    /// without a player. The calls of IGameParts are listed without the interface's name, although
    /// the keys of Actions and Answers need it.
    /// </summary>
    const string Always = """
        UpdateInteraction UpdatePlayerDeath IFairyUtils.Update UpdateSound IServerManager.Update IUnitUptMgr.OnUpdate
        ISystemLockManager.Update UpdateStory UpdateSquaredUnits UpdateEvents IPlatformManager.Update
        """;

    [Fact]
    public void ItStartsItsManagersInTheirOrder() => FreshClient.Run(static () =>
    {
        // The parts that the game makes itself leave a mark on it.
        Recorder.Actions["IGameParts.NewUnitUptMgr"] = () => Assert.Null(GameApp.Instance.ConnectManager);
        // Together with the line above, this pins down that the ConnectManager is made after the
        // UnitUptMgr and before the EffectManager. The next two lines do the same for the
        // CdManager, between the PrefabManager and the LocalAnimatorModule.
        Recorder.Actions["IGameParts.NewEffectManager"] = () => Assert.NotNull(GameApp.Instance.ConnectManager);
        Recorder.Actions["IGameParts.NewPrefabManager"] = () => Assert.Null(GameApp.Instance.CdManager);
        Recorder.Actions["IGameParts.NewLocalAnimatorModule"] = () => Assert.NotNull(GameApp.Instance.CdManager);
        AssertCalls($"""
            NewSoundBankManager NewBeginnerGuideManager NewSystemLockManager NewNPCManager NewTriggerManager
            IPlatformManager.PostStepEvent SetupResources AddInputModule InitTasks InitGuild InitVoice
            IFairyUtils.BeforeInit InitBytesReader ILanguageManager.InitGameLanguage IServerManager.InitServerManager
            IBeginnerGuideManager.Init NewUnitManager NewUnitUptMgr NewEffectManager NewPrefabManager
            NewLocalAnimatorModule ITriggerManager.Initial IFairyUtils.Init
            ISoundBankManager.addBank ISoundBankManager.addBank ISoundBankManager.addBank ISoundBankManager.addBank
            ISoundBankManager.StartLoad ISystemLockManager.Initial INPCManager.Initial IFairyUtils.SetQuality LoadShader
            IPlatformManager.PostFrameTimeInSession {Always} IJAnimLoader.UpdateLife
            """, Start());
        Assert.True(GameApp.bInitialed);
        Assert.Contains(GNetManager.Instance, GCore.Instance!.ModuleLst);
    });

    [Fact]
    public void AFrameReachesTheWorldOnlyWithAPlayerAndNothingWhilePaused() => FreshClient.Run(static () =>
    {
        Start();
        GameApp.Instance.MessagePool.Push("first");
        GameApp.Instance.MessagePool.Push("second");
        GameApp.Instance.AddEventListener("first", _ => Recorder.Calls.Add("first"));
        GameApp.Instance.AddEventListener("second", _ => Recorder.Calls.Add("second"));
        // Without a player, the messages stay in the pool. They are delivered in the next frame,
        // which has one, and the last one pushed comes first.
        AssertCalls($"IPlatformManager.PostFrameTimeInSession {Always} IJAnimLoader.UpdateLife", Frame());

        Recorder.Answers["IUnitManager.PlayerIsThere"] = () => true;
        AssertCalls($"""
            IPlatformManager.PostFrameTimeInSession second first IUnitManager.Update IEffectManager.Update
            ITriggerManager.Update IBeginnerGuideManager.Update ILocalAnimatorModule.Update {Always}
            IUnitManager.LateUpdate IJAnimLoader.UpdateLife
            """, Frame());

        Recorder.Answers["IFairyUtils.Paused"] = () => true;
        Assert.Equal("IPlatformManager.PostFrameTimeInSession", Frame());

        Recorder.Answers["IFairyUtils.Paused"] = () => false;
        // The exception skips the rest of the update, including the calls in Always, but the late
        // part of the frame still runs.
        Recorder.Actions["IUnitManager.Update"] = () => throw new InvalidOperationException("expected by the test");
        AssertCalls("""
            IPlatformManager.PostFrameTimeInSession IUnitManager.Update IUnitManager.LateUpdate IJAnimLoader.UpdateLife
            """, Frame());

        GCore.Instance!.Object.DestroyNow();
        Assert.Equal("IFairyUtils.Destroy IEffectManager.Destroy IPrefabManager.Destroy", Recorder.Take());
    });

    [Fact]
    public void AFrameInWhichNothingHappensAllocatesNothing() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        // The game gets no recording parts here, because a growing list of calls would allocate
        // memory too.
        GCore.Instance!.GCoreStart(new GameApp());

        // The first second is over then, in which the kind of network is noticed.
        for (int i = 0; i < 150; i++)
            Headless.Frame(0.01);
        Assert.Equal(0, Headless.AllocatedBy(frames: 100, seconds: 0.01));
    });

    [Fact]
    public void ASlowMachineGetsItsQualityAgain() => FreshClient.Run(static () =>
    {
        Start();
        Recorder.Answers["IFairyUtils.mQuality"] = () => 1;
        Assert.Equal(30, GameApp.Instance.FPS);
        Frame(0.6);
        // 199 frames in 5.01 s are about 39.7 per second, and FPS drops the fraction. At that
        // speed, no quality is stored.
        for (int i = 0; i < 199; i++)
            Frame(5.01 / 199);
        Assert.Equal(39, GameApp.Instance.FPS);
        Assert.False(Preferences.Has("GameQualityLevel"));
        // Frames of 0.08 s are 12.5 per second, which gives 12. The 65 frames last 5.2 s, so FPS
        // is measured anew within them, and now the quality of 1 is stored.
        for (int i = 0; i < 65; i++)
            Frame(0.08);
        Assert.Equal(12, GameApp.Instance.FPS);
        Assert.Equal(1, Preferences.GetInt("GameQualityLevel"));
    });

    [Fact]
    public void ALevelIsEnteredStepByStep() => FreshClient.Run(static () =>
    {
        Start();
        // Each of these coroutines waits for one frame, which spreads the entry over the frames
        // checked below.
        Recorder.Answers["ILevelManager.LoadLevel"] = () => Steps("load");
        Recorder.Answers["ILevelManager.LoadSceneComplete"] = () => Steps("complete");
        GameApp.Instance.GameData.CurLevelData.CurPlayModel = WorldType.WorldCave;
        GameApp.Instance.AddEventListener(GameMessage.LevelMsg_LoadSceneComplete, _ => Recorder.Calls.Add("ready"));
        GameApp.isSyncLoading = true;
        GameApp.Instance.EnterLevel(LevelTypeE.home, () => Recorder.Calls.Add("entered"));
        // No frame has run since EnterLevel, so the entry gets as far as its first wait within the
        // call itself.
        Assert.Equal("IPlatformManager.MarkLevel CreateLevel ILevelManager.LoadLevel load", Recorder.Take());
        Assert.Equal("ILevelManager.LoadSceneComplete complete", LevelFrame());
        Assert.Equal("entered IFairyUtils.SetQuality", LevelFrame());
        // The entry now waits for the player for as long as it takes. The loading flag stays set
        // until then and is cleared with the \"ready\" event.
        for (int i = 0; i < 10; i++)
            Assert.Equal("", LevelFrame());
        Recorder.Answers["IUnitManager.PlayerIsComplete"] = () => true;
        Assert.True(GameApp.isSyncLoading);
        Assert.Equal("ready", LevelFrame());
        Assert.False(GameApp.isSyncLoading);

        // The manager keeps giving this answer after the exit, so BInLevel must also depend on
        // there being a level.
        Recorder.Answers["ILevelManager.LevelLoadCompleted"] = () => true;
        Assert.True(GameApp.Instance.BInLevel);
        GameApp.Instance.ExitLevel();
        Assert.False(GameApp.Instance.BInLevel);
        Assert.Equal("IPlatformManager.MarkLevelClosed IJAnimLoader.ClearTextureCache ILevelManager.DestroyLevel "
            + "IJAnimLoader.ClearCache CollectScriptGarbage UnloadUnusedAssets", Recorder.Take());
        // The second exit finds no level, so nothing is destroyed or unloaded, but the level is
        // still marked as closed.
        GameApp.Instance.ExitLevel();
        Assert.Equal("IPlatformManager.MarkLevelClosed IJAnimLoader.ClearTextureCache", Recorder.Take());
    });

    [Fact]
    public void AnEntryThatEndsEarlyLeavesNothingBehind() => FreshClient.Run(static () =>
    {
        Start();
        var game = GameApp.Instance;
        Recorder.Answers["ILevelManager.LoadLevel"] = () => Steps("load");
        // The failure comes after the flag was set and the level has loaded. The entry must clear
        // the flag on this way out too.
        Recorder.Actions["ILevelManager.LoadSceneComplete"] = () => throw new InvalidOperationException("expected by the test");
        GameApp.isSyncLoading = true;
        game.EnterLevel(LevelTypeE.home, null);
        LevelFrame();
        Assert.False(GameApp.isSyncLoading);

        // Without this, the exception would end the following entries as well. The answers are
        // kept, so LoadLevel still takes a frame.
        Recorder.Actions.Clear();

        // A second entry while the first one loads: only the second goes on to its end.
        Recorder.Answers["ILevelManager.LoadSceneComplete"] = () => Steps("complete");
        GameApp.isSyncLoading = true;
        game.EnterLevel(LevelTypeE.home, () => Recorder.Calls.Add("first"));
        game.EnterLevel(LevelTypeE.common, () => Recorder.Calls.Add("second"));
        LevelFrame();
        Assert.Equal("second IFairyUtils.SetQuality", LevelFrame());
        // The entry has called back but still waits for the player, and stopping it at this point
        // must clear the flag.
        Assert.True(GameApp.isSyncLoading);
        game.StopEnterLevel();
        Assert.False(GameApp.isSyncLoading);

        // A room that was offered meanwhile is entered from within the end of the first.
        Recorder.Answers["IUnitManager.PlayerIsComplete"] = () => true;
        int ready = 0;
        game.GameData.CurLevelData.CurPlayModel = WorldType.WorldCave;
        game.AddEventListener(GameMessage.LevelMsg_LoadSceneComplete, _ => ready++);
        // The callback runs inside the first entry and replaces it. If the first one went on
        // afterwards, \"ready\" would be counted twice.
        game.EnterLevel(LevelTypeE.home, () =>
        {
            game.ExitLevel();
            game.EnterLevel(LevelTypeE.common, () => Recorder.Calls.Add("replayed"));
        });
        for (int i = 0; i < 20; i++)
            Frame();
        Assert.Equal(1, ready);

        // Without a level, the entry ends within the call, so the flag must be cleared before any
        // frame runs.
        Recorder.Answers["IGameParts.CreateLevel"] = () => null;
        GameApp.isSyncLoading = true;
        game.EnterLevel(LevelTypeE.empty, null);
        Assert.False(GameApp.isSyncLoading);
    });

    [Fact]
    public void PropertyChangesAreHeardForOneObjectOrForAll() => FreshClient.Run(static () =>
    {
        Start();
        var game = GameApp.Instance;
        void One(GEvent e) => Recorder.Calls.Add("one " + e.Data);
        void All(GEvent e) => Recorder.Calls.Add("all " + e.Data);
        game.AddOnePropChangeEventWithData(ValueType.PropHealthCurrent, One, 5);
        // The data 0 stands for all objects. The change of object 5 reaches both listeners, the
        // one of uint.MaxValue only this one, and the one of another property neither.
        game.AddOnePropChangeEventWithData(ValueType.PropHealthCurrent, All, 0);
        game.DispatchOnePropChangeEvent(5, ValueType.PropHealthCurrent, "a");
        game.DispatchOnePropChangeEvent(uint.MaxValue, ValueType.PropHealthCurrent, "b");
        game.DispatchOnePropChangeEvent(5, ValueType.PropHealthMax, "c");
        Assert.Equal("one a all a all b", Recorder.Take());
        Assert.Equal("OneProMsg_5_PropHealthCurrent", game.MakeOnePropMsgKey(5, ValueType.PropHealthCurrent));

        game.AddOneRelyChangeEventWithData(_ => Recorder.Calls.Add("rely"), 42);
        game.DispatchOneRelyChangeEvent(new Server_Rely_Change { ObjId = 42 });
        // The event's name is made up of the kind of change and the number passed to
        // DispatchBuffChangeEvent, here Delete and 7.
        game.AddEventListener("BuffMsgDelete_7", _ => Recorder.Calls.Add("buff"));
        game.DispatchBuffChangeEvent(GameApp.BuffType.Delete, 7, new buff_info());
        Assert.Equal("rely buff", Recorder.Take());
    });

    static IEnumerator Steps(string name)
    {
        // The name is recorded when the coroutine is first advanced, not when it is created.
        Recorder.Calls.Add(name);
        yield return null;
    }

    /// <summary>What the start has called.</summary>
    static string Start()
    {
        Headless.Prepare();
        Recorder.Answers["IFairyUtils.Inited"] = () => true;
        // This completes the start during the call itself, so that a single frame is enough for
        // it. It must be set before that frame runs.
        Recorder.Actions["IServerManager.InitServerManager"] = () => GameApp.Instance.InitialEnd();
        GCore.Instance!.GCoreStart(new GameApp(Recorder.Of<IGameParts>()));
        Headless.Frame();
        return Recorder.Take();
    }

    static string Frame(double seconds = 0.03)
    {
        // Calls made between two frames are dropped here, so a test that needs them must take them
        // first.
        Recorder.Calls.Clear();
        Headless.Frame(seconds);
        return Recorder.Take();
    }

    /// <summary>A frame without what each frame calls.</summary>
    static string LevelFrame()
    {
        string[] always = Words("IPlatformManager.PostFrameTimeInSession " + Always + " IJAnimLoader.UpdateLife");
        // Except works on sets: it keeps the order, but a call made twice in the frame appears
        // only once.
        return string.Join(' ', Words(Frame()).Except(always));
    }

    static void AssertCalls(string expected, string actual) => Assert.Equal(Words(expected), Words(actual));

    /// <summary>
    /// A null separator splits at any white space, so the expected calls can be spread over several
    /// lines.
    /// </summary>
    static string[] Words(string text) => text.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
}

/*
 * Tests the Lua side of the game client by running small scripts against the real C# types without
 * a window. Each test body is a static lambda handed to FreshClient.Run, so it captures nothing
 * from outside. What a script did comes back through return values or globals of the shared
 * LuaInstance.luaEnv. Tests that need a main script call Start, which registers script files
 * before adding a LuaInstance; others start a whole GameApp or use the environment directly. Time
 * passes only when a test asks for it with Headless.Frame, and script failures are then read from
 * Headless.Errors.
 */
using System.Collections;
using System.Reflection;
using Engine.Scenes;
using Hooks;
using Tovrin;

namespace Game.Tests;

public sealed class LuaInstanceTests
{
    /// <summary>
    /// Every function appends to the global trace, so one string shows both which functions ran and
    /// in what order. Update notes the time before it can fail, so a failing call still leaves its
    /// mark.
    /// </summary>
    const string Main = """
        trace = 'main'
        local function note(text) trace = trace .. ' ' .. text end
        function DoLaunch() note 'launch'; first = require 'Model.Boat'; second = require 'Model/Boat' end
        function Start() note 'start' end
        function Update(seconds) note(('%.1f'):format(seconds)); if seconds > 0.25 then error 'fails' end end
        function OnDestroy() note 'end' end
        """;

    [Fact]
    public void MainScript_RunsFromStartToEnd() => FreshClient.Run(static () =>
    {
        // Adding the component already runs the main script and DoLaunch, which is why the trace
        // holds "main launch boat" before any frame. Start has to wait for the first frame.
        var host = Start(Main);
        Assert.Equal("main launch boat", Trace);
        Headless.Frame(0.1);
        Headless.Frame(0.1);
        Assert.Empty(Headless.Errors);
        // Update receives the total time, not the time since the last frame: 0.1 and 0.2 pass,
        // while 0.3 and 0.4 exceed 0.25 and fail. That 0.4 appears in the trace shows that the
        // script is still updated after an error.
        Headless.Frame(0.1);
        Headless.Frame(0.1);
        Assert.All(Headless.Errors, error => Assert.Contains("fails", error));
        host.Object.DestroyNow();
        Assert.Equal("main launch boat start 0.1 0.2 0.3 0.4 end", Trace);
    });

    [Fact]
    public void ScriptRequiredByTwoNames_RunsOnce() => FreshClient.Run(static () =>
    {
        var host = Start(Main);
        Assert.Equal("a boat", LuaInstance.luaEnv.Globals["first"]);
        Assert.Equal(true, LuaInstance.luaEnv.Globals["second"]); // not "a boat", because the script didn't run again
        // DoFile hands back the script's own results as an array, unlike the second require, and
        // gives null when there is no such file.
        Assert.Equal("a boat", host.DoFile("Model.Boat.lua", null)![0]);
        Assert.Null(host.DoFile("Missing.lua", null));
        // A chunk name has slashes for dots and loses the ending ".lua".
        Assert.Equal("UI/Login/LoginWnd", host.GetChunkName("UI.Login.LoginWnd.lua"));
    });

    [Fact]
    public void GlobalFunction_IsCachedOnRequest() => FreshClient.Run(static () =>
    {
        var host = Start("function Get(n) return n end");
        const bool UseCache = true;
        // The int 5 comes back as a long, because Lua integers have 64 bits.
        Assert.Equal([5L], host.CallGlobalFunc("Get", !UseCache, 5)!);
        LuaInstance.luaEnv.Run("function Get(n) return -n end");
        Assert.Equal([-5L], host.CallGlobalFunc("Get", !UseCache, 5)!);
        // The cached call still finds the first function and returns 5, though the global now
        // returns -5. So the first uncached call filled the cache, and the second one did not
        // overwrite it.
        Assert.Equal([5L], host.CallGlobalFunc("Get", UseCache, 5)!);
        Assert.Null(host.CallGlobalFunc("Missing", UseCache));
    });

    [Fact]
    public void EncryptedSchemas_AreRead() => FreshClient.Run(static () =>
    {
        // The key is set before EncodeString and LoadProtoc run. The text has letters outside
        // ASCII, so the test also covers characters that take more than one byte.
        AppContext.SetData("ScriptTextKey", "eightlet");
        AssetFolders.Start(("common/1004:common/1004/game.proto", UtilFunc.EncodeString("message Grüße {}")));
        Assert.Equal("message Grüße {}", LuaNetWorkManager.Instance.LoadProtoc("game.proto"));
        // A missing schema gives an empty string rather than null.
        Assert.Equal("", LuaNetWorkManager.Instance.LoadProtoc("missing.proto"));
    });

    [Fact]
    public void Scripts_ReachOnlyExportedTypes() => FreshClient.Run(static () =>
    {
        (string Expression, bool Reachable)[] cases =
        [
            ("CS.HomelandProsperityMsg()", true), ("CS.Restext()", true), ("CS.ValueType", true), ("CS.GameApp", true),
            ("CS.DataAsset", true), ("CS.Quaternion", true), ("CS.WebRequest", true), ("CS.Texture", true),
            ("CS.GList()", true), ("CS.Role.Parser", false), ("CS.AnimState_Play.Parser", false), ("CS.TextStyle()", true),
            ("CS.HorizontalAlign", true), ("CS.Key", true), ("CS.TextEditor", true), ("CS.RichText.Escape('<')", true),
            ("CS.FuncInfo", false), ("CS.System.IO.File", false),
            ("CS.TypeInAnotherAssembly()", true), ("CS.Client_Survival_Note_Info_Req()", true),
            ("CS.Client_Send_Mail_Req().Mailid:Clone()", true), ("CS.Clock.Now.Date", true), ("CS.ResskinListImp()", true),
            ("CS.TerrainLightMapObj", true), ("CS.GGame_ClientProtocolImpl", true),
        ];
        // Indexing with ".x" turns a nil into an error, so a type or member that scripts can't see
        // makes pcall return false, while an unknown member of a visible type does no harm. The
        // parentheses around pcall cut its results to the first, so that exactly one Boolean is
        // compared.
        foreach (var (expression, reachable) in cases)
            Assert.Equal([reachable], LuaInstance.luaEnv.Run($"return (pcall(function() return {expression}.x end))"));
    });

    [Fact]
    public void ExportedTypes_WorkInScripts() => FreshClient.Run(static () =>
    {
        var host = Start("");
        // The count rises only after the yield, so a routine that is started but never resumed
        // leaves steps unchanged. Two are started below, one from the enumerator that task()
        // returns and one from the function itself, hence the expected 2.
        IEnumerator Steps()
        {
            yield return null;
            LuaInstance.luaEnv.Run("steps = (steps or 0) + 1");
        }
        LuaInstance.luaEnv.Globals["task"] = (Func<IEnumerator>)Steps;
        LuaInstance.luaEnv.Globals["host"] = host;
        LuaInstance.luaEnv.Run("""
            local head = CS.Tovrin.MsgHead
            assert(head.Parser:ParseFrom('\24\5').Id == 5 and head.Descriptor.Name == 'MsgHead' and head.s_Pool.Count == 0)

            local changed, hidden = CS.ZipFileReader.EncryptDYN('123456789', 0)
            assert(changed and hidden ~= '123456789')
            assert(CS.JAnimLoader.LoadTexture2DFromWexaTex(CS.JAnimFileItem('none', 'none', 4)) == nil)
            assert(CS.Box(1, 2, 3, 4).Height == 4)

            CS.DBManager.Instance = CS.DBManager()
            assert(CS.DBManager.Instance == CS.DBManager.Getinstance())

            host:StartRoutine(task())
            CS.GCore.Instance.CoroutinePool:StartCoroutine(task)
            CS.GCore.EndSampleCB = function() sampled = true end
            """);
        Headless.Frame();
        Headless.Frame();
        Assert.Equal([2L, true], LuaInstance.luaEnv.Run("return steps, sampled"));
    });

    /// <summary>The game itself also creates a type at run time, for <see cref="GuardedAdapter"/>.</summary>
    [Fact]
    public void TypesCreatedAtRunTime_DoNotPreventScripts() => FreshClient.Run(static () =>
    {
        // DispatchProxy emits a class into a dynamic assembly. This must come before the script
        // runs, so that such an assembly is already loaded by then.
        DispatchProxy.Create<IDispatcher, Recorder>();
        Assert.Equal([1L], LuaInstance.luaEnv.Run("return 1"));
    });

    /// <summary>
    /// The replacement subtracts 1000000000 from what the original returns, so an id of 1000000005
    /// would become 5. Calling replace without a function puts the game's method back; the second
    /// result proves it, because the replacement would give a small number again.
    /// </summary>
    [Fact]
    public void ReplacedGameMethod_CanCallTheOriginalAndIsRestored() => FreshClient.Run(static () => Assert.Equal(
        [true, true],
        LuaInstance.luaEnv.Run("""
            local old = original('UtilFunc', 'GetInstanceID')
            replace('UtilFunc', 'GetInstanceID', function() return old() - 1000000000 end)
            local small = CS.UtilFunc.GetInstanceID()
            replace('UtilFunc', 'GetInstanceID')
            return small < 1000, CS.UtilFunc.GetInstanceID() > 1000000000
            """)));

    [Fact]
    public void ReactionWithoutEffect_CanBeReplaced() => FreshClient.Run(static () =>
    {
        UnitStage.Start();
        // The variable received must be a string before the first message, since Lua can't append
        // to nil. Each pass of the loop has its own name, so each replacement reports its own
        // message.
        LuaInstance.luaEnv.Run("""
            received = ''
            for _, name in ipairs { 'Rely_Change', 'Change_Monster' } do
              replace('GTovrinProtocolImpl', 'ON_Server_' .. name, function() received = received .. name .. ' ' end)
            end
            """);
        UnitStage.Receive(ServerMessageID.ServerRelyChange, new Server_Rely_Change());
        UnitStage.Receive(ServerMessageID.ServerChangeMonster, new Server_Change_Monster());
        Assert.Equal("Rely_Change Change_Monster ", LuaInstance.luaEnv.Globals.Get<string>("received"));
    });

    [Fact]
    public void EventsFromScripts_HaveConvertedData() => FreshClient.Run(static () =>
    {
        GCore.Instance!.GCoreStart(Headless.WithoutWindows());
        var received = new List<object?>();
        GameEvents.WeatherMsg_Change_WeatherType.Add(weather => received.Add(weather));
        GameEvents.LevelMsg_CameraTargetRotation.Add(angle => received.Add(angle));
        GameEvents.LevelMsg_OnCloseContainer.Add(container => received.Add(container));
        GameEvents.Roguelike_Full_Tips.Add(tips => received.Add(tips.Sum(tip => tip)));
        GameEvents.LevelMsg_OnHomeBuildModeChanged.Add(builds => received.Add(builds));
        // Each handler fixes the type that the Lua value must become: 2.5 a float, 7 an unsigned
        // integer, nil false. The table { 3, 4 } arrives as a collection, which the handler adds
        // up to 7.
        LuaInstance.luaEnv.Run("""
            local game = CS.GameApp.Instance
            game:DispatchEvent('WeatherMsg_Change_WeatherType', CS.WeatherData.WeatherTypeE.sandstorm)
            game:DispatchEvent('LevelMsg_CameraTargetRotation', 2.5)
            game:DispatchEvent('LevelMsg_OnCloseContainer', 7)
            game:DispatchEvent('Roguelike_Full_Tips', { 3, 4 })
            game:DispatchEvent('LevelMsg_OnHomeBuildModeChanged', nil)
            """);
        Assert.Equal([WeatherData.WeatherTypeE.sandstorm, 2.5f, 7u, 7L, false], received);
    });

    /// <summary>
    /// The function show writes one number per result, so a helper that returned too few would
    /// shorten the text. The vector (3, 4) has length 5 and gives 0.6 and 0.8; the points differ by
    /// 1, 2 and 2, so their distance is 3; the child at (10, 20) moves (2, 2) to (12, 22). Without
    /// a target object the result is 0 and 0.
    /// </summary>
    [Fact]
    public void LuaFuncHelper_ReturnsMultipleResults() => FreshClient.Run(static () => Assert.Equal(
        "0.6 0.8 3.0 12.0 22.0 0.0 0.0",
        LuaInstance.luaEnv.Run("""
            local helper, parent, child = CS.LuaFuncHelper, CS.GComponent(), CS.GObject()
            parent:AddChild(child)
            child:SetXY(10, 20)
            local function show(...) return ('%.1f ' .. ('%.1f '):rep(select('#', ...) - 1)):format(...) end
            return show(helper.GetPositionNormalized(3, 4)) .. show(helper.GetVector3Distance(1, 0, 2, 2, 2, 4))
                .. show(helper.FGUITransformPoint(child, 2, 2, parent)) .. show(helper.FGUITransformPoint(child, 2, 2, nil))
            """)![0]!.ToString()!.Trim()));

    /// <summary>The object and its listener reference each other, which neither Lua's garbage collector nor that of .NET can see.</summary>
    [Fact]
    public void DisposedObject_IsFreedWithItsLuaListener() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        // In each case the listener captures created and created holds the listener, which closes
        // the circle. The last statement disposes or destroys the object, and that has to break
        // it.
        WeakReference[] references =
        [
            Create("CS.GList()", "created.ItemRenderer = listen created:Dispose()"),
            Create("CS.GComponent()", "created.Destroyed = listen created:Dispose()"),
            Create("CS.SceneObject 'figure':Add(CS.JAnimRender)", "created.Complete = listen created.Object:DestroyNow()"),
        ];
        // Neither collector sees the other's references, so what one frees may only then let the
        // other free more. Several rounds give both the chance.
        for (int i = 0; i < 3; i++)
        {
            Headless.Frame();
            LuaInstance.luaEnv.Collect();
            GC.Collect();
            GC.WaitForPendingFinalizers();
        }
        Assert.All(references, created => Assert.False(created.IsAlive));

        // In a separate method, so that no local variable keeps it alive.
        static WeakReference Create(string what, string end) =>
            new(LuaInstance.luaEnv.Run($"local created = {what} local function listen() return created end {end} return created")[0]);
    });

    [Fact]
    public void Quality_IsAppliedOnlyWhenItChanges() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Replaced only after the start, so that calls made while the game starts are not
        // recorded. The second 1 changes nothing and must not reach SetQuality.
        LuaInstance.luaEnv.Run("replace('JAnimLoader', 'SetQuality', function(level) levels = (levels or '') .. level end)");
        foreach (int level in (int[])[1, 1, 0])
            GameApp.Instance.FairyManager.SetQuality(level);
        Assert.Equal("10", LuaInstance.luaEnv.Globals.Get<string>("levels")); // first 1, then 0
    });

    [Fact]
    public void LuaTask_CanStartTasksThatWait() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // Twenty waits are added while the outer task is being resumed, so the scheduler must cope
        // with new entries at that moment. Each frame of 0.2 outlasts a wait of 0.1, and the two
        // waits in a row need more than one frame.
        LuaInstance.luaEnv.Run("""
            local Task = require 'Task'
            finished = 0
            local function finish() Task.Wait(0.1) finished = finished + 1 end
            Task.Start(function()
                Task.Wait(0.1)
                for _ = 1, 20 do Task.Start(finish) end
            end)
            """);
        for (int i = 0; i < 3; i++)
            Headless.Frame(0.2);
        Assert.Empty(Headless.Errors);
        Assert.Equal(20L, LuaInstance.luaEnv.Globals["finished"]);
    });

    [Fact]
    public void LuaTasks_ContinueInTheirOrder() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        // All eight waits end within the same frame, so only the scheduler's own order decides the
        // result.
        LuaInstance.luaEnv.Run("""
            local Task = require 'Task'
            order = ''
            for letter in ('abcdefgh'):gmatch '.' do
                Task.Start(function()
                    Task.Wait(0.1)
                    order = order .. letter
                end)
            end
            """);
        Headless.Frame(0.2);
        Assert.Equal("abcdefgh", LuaInstance.luaEnv.Globals["order"]);
    });

    [Fact]
    public void GameWithAFailingScript_StillStarts() => FreshClient.Run(static () =>
    {
        // Lua's require looks in package.preload before it searches for files, so this loader
        // takes the place of the real script. It must be set before the game starts and loads it.
        LuaInstance.luaEnv.Run("package.preload.LoginWindows = function() error 'damaged' end");
        Headless.Start(new GameApp());
        Assert.True(GameApp.bInitialed);
        Assert.Contains("damaged", Assert.Single(Headless.Errors));
    });

    [Fact]
    public void FailingScript_IsNamedAtTheStartOfTheError() => FreshClient.Run(static () =>
    {
        LuaInstance.luaEnv.Run("package.preload.Harvests = function() error 'damaged' end");
        Headless.Start(new GameApp());
        Assert.StartsWith("Harvests: ", Assert.Single(Headless.Errors));
        // In this pattern the dot doesn't match a line break, so Problems must hold exactly one
        // line.
        Assert.Matches("^Harvests: .*damaged\n$", GameApp.Instance.FairyManager.Problems);
        Assert.Equal([true], LuaInstance.luaEnv.Run("return uiMgr:IsShowing 'LoginWnd'"));

        LuaInstance.luaEnv.Run("""
            uiMgr:OpenWindow('LoginWnd'):Every(0.1, function() error 'too late' end)
            """);
        // The window's timer is driven by LuaTimers, which the test updates itself after each
        // frame.
        for (int i = 0; i < 6; i++)
        {
            Headless.Frame(0.1);
            LuaTimers.inst.Update();
        }
        // The error carries the name of the window that owns the timer. The earlier one from
        // Harvests is no longer the first entry.
        Assert.Matches("^LoginWnd: .*too late\n", Headless.Errors[0]);
    });

    [Fact]
    public void LoadingWindow_CountsAsOpenUntilItHasFadedOut() => FreshClient.Run(static () =>
    {
        Headless.Start(new GameApp());
        var windows = GameApp.Instance.FairyManager.uiMgr!;
        windows.OpenWindow("LoadingWnd", withAnim: false);
        // Opened without animation but closed with one, so the window is still fading when the
        // next frame has passed.
        windows.CloseWindow("LoadingWnd", dispose: true, withAnim: true);
        Headless.Frame();
        Assert.True(windows.IsWndShowing("LoadingWnd"));
        // Ends the fade at once instead of running frames until it is over.
        LuaInstance.luaEnv.Run("CS.GTween.KillAll(uiMgr.fading.LoadingWnd.window, true)");
        Assert.False(windows.IsWndShowing("LoadingWnd"));
    });

    static string? Trace => LuaInstance.luaEnv.Globals.Get<string>("trace");

    /// <summary>
    /// Registers the files first, because the component loads its main script while it is being
    /// added.
    /// </summary>
    static LuaInstance Start(string main)
    {
        // The paths are in lower case, yet scripts ask for 'Model.Boat' or 'Model/Boat', so both
        // spellings must lead to this one file. The boat script appends to trace and therefore
        // works only after a main script that sets it.
        AssetFolders.Start(
            ("common/1000:common/1000/lua/64bit/main.bytes", main),
            ("common/1000:common/1000/lua/64bit/model/boat.bytes", "trace = trace .. ' boat'; return 'a boat'"));
        return new SceneObject("scripts").Add<LuaInstance>();
    }
}

/// <summary>
/// Declared in the test assembly so that Scripts_ReachOnlyExportedTypes can check that the
/// attribute also exports types from outside the game's own assembly. Scripts reach it without its
/// namespace.
/// </summary>
[ForScripts]
public sealed class TypeInAnotherAssembly;

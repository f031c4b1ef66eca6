using System.Diagnostics;
using System.Globalization;
using System.Numerics;
using System.Runtime.InteropServices;
using Engine;
using Engine.Display;
using Engine.Scenes;
using Engine.Ui;
using Game;
using Play;
using Servers;
using Tovrin;

namespace Bench;

/// <summary>Entering a room of the sample world, and the client's memory there.</summary>
static class Room
{
    /// <summary>The argument with which this program runs the servers.</summary>
    public const string Serving = "--servers";

    /// <summary>
    /// Enters the room when the value is first read. The value is the time from the server's response until the player stands in the
    /// room, in milliseconds.
    /// </summary>
    static readonly Lazy<double> entering = new(Enter);

    /// <summary>In MB. Measured once the room is loaded completely.</summary>
    static readonly Lazy<double> memory = new(MeasureMemory);

    /// <summary>
    /// Referenced until the end. Otherwise, the garbage collector would close the servers' input, and they would stop.
    /// </summary>
    static Process? servers;

    public static readonly Budget[] Budgets =
    [
        new("start: from the enter-room response to standing in the room", 1500, "ms", () => entering.Value),
        new("path: around the sea to the other end of the valley", "ms", MeasurePath),
        new("memory: standing in the room", 300, "MB", () => memory.Value),
        new("memory: left behind by 100 opened windows", 5, "MB", () => MeasureLeak(100, OpenAndClose)),
        new("memory: left behind by 20 room changes", 3, "MB", () => MeasureLeak(20, ChangeRoom)),
    ];

    static double Enter()
    {
        WarmUp.Start();
        Screen.Open(SdlWindow.OpenOffscreen(1280, 720));
        Screen.TargetFrameRate = 0;
        Folders.Persistent = Directory.CreateTempSubdirectory("room-").FullName;
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(Folders.Persistent, recursive: true);
        LoginServices.Public = StartServers();
        GameStart.RegisterScene();
        SceneLoader.Load(GameStart.SceneName);
        Until(() => GameApp.bInitialed && ServerManager.Instance.CurServer != null);

        long responded = 0;
        GNetManager.Instance.AddNetMsgReceiver(
            (uint)ServerMessageID.ServerEnterRoomRsp, _ => responded = Stopwatch.GetTimestamp());
        CallLogin("SignUp('ann', 'secret')", "servers");
        CallLogin("ChooseServer(1)", "roles");
        CallLogin("CreateRole { name = 'Ann', mod_id = 2 }", "room");
        Until(() => GameApp.Instance.UnitManager.Self is { BLoadSkinComplete: true });
        return Stopwatch.GetElapsedTime(responded).TotalMilliseconds;
    }

    /// <summary>Measures the pathfinding after a click on the map.</summary>
    static double MeasurePath()
    {
        _ = entering.Value; // Enters the room, unless this has already happened.
        var map = GameApp.Instance.LevelManager!.WorldMap!;

        // Warm up with a short path.
        map.FindPathToArea(Vector3.Zero, new Vector3(9, 0, 5), areaRadius: 0, out _);
        long start = Stopwatch.GetTimestamp();
        map.FindPathToArea(new Vector3(317.6f, 0, 114.4f), new Vector3(-95.7f, 0, -117.2f), areaRadius: 0, out _);
        return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
    }

    /// <summary>Runs the servers until the process that started them ends.</summary>
    public static void Serve()
    {
        string folder = Directory.CreateTempSubdirectory("world-").FullName;
        using (var world = new LocalWorld(folder, maps: PackedMaps.Read))
        {
            Console.WriteLine(world.Login.Url);
            Console.In.ReadToEnd();
        }
        Directory.Delete(folder, recursive: true);
    }

    /// <summary>Starts the servers in another process, so that their memory isn't measured.</summary>
    static string StartServers()
    {
        servers = Process.Start(new ProcessStartInfo(Environment.ProcessPath!, [Serving])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
        })!;
        return servers.StandardOutput.ReadLine()!;
    }

    /// <summary>Returns the memory including textures, because graphics cards without their own memory store them in main memory.</summary>
    static double MeasureMemory()
    {
        _ = entering.Value; // Enters the room, unless this has already happened.
        Until(() => GRoot.Instance.GetChild("LoadingWnd") == null);

        // The generation of music takes memory for a few seconds, so only the lowest value counts.
        double lowest = double.MaxValue;
        for (int i = 0; i < 5; i++)
        {
            long start = Stopwatch.GetTimestamp();
            Until(() => Stopwatch.GetElapsedTime(start).TotalSeconds > 2);
            ReleaseFreeMemory();
            lowest = Math.Min(lowest, (OwnMemory() + Screen.Gpu.TextureBytes) / 1e6);
        }
        return lowest;
    }

    /// <summary>
    /// Loading leaves up to 50 MB of garbage and of free memory that native libraries keep. How much of it is still there depends on
    /// chance.
    /// </summary>
    static void ReleaseFreeMemory()
    {
        GC.Collect(GC.MaxGeneration, GCCollectionMode.Aggressive);
        if (OperatingSystem.IsLinux())
            _ = malloc_trim(0);
    }

    [DllImport("libc")]
    static extern int malloc_trim(nint pad);

    /// <param name="action">Called once before measuring, because the first call creates objects that are kept.</param>
    static double MeasureLeak(int times, Action action)
    {
        _ = memory.Value; // Waits until the room is loaded completely.
        action();
        double before = CollectAndMeasure();
        for (int i = 0; i < times; i++)
            action();
        return CollectAndMeasure() - before;
    }

    /// <summary>Returns the memory of C#, Lua and textures in MB, after collecting all garbage.</summary>
    static double CollectAndMeasure()
    {
        // Collect repeatedly: each garbage collector releases objects that the other one has referenced. Animations and the
        // generation of music also have to finish.
        long start = Stopwatch.GetTimestamp();
        for (int i = 0; i < 10; i++)
        {
            Until(() => Stopwatch.GetElapsedTime(start).TotalSeconds > i);
            LuaInstance.luaEnv.Collect();
            GC.Collect();
            GC.WaitForPendingFinalizers();
        }
        double scripts = Convert.ToDouble(LuaInstance.luaEnv.Run("return collectgarbage 'count'")[0], CultureInfo.InvariantCulture);
        return (GC.GetTotalMemory(forceFullCollection: true) + Screen.Gpu.TextureBytes + scripts * 1024) / 1e6;
    }

    static void OpenAndClose()
    {
        LuaInstance.luaEnv.Run("uiMgr:OpenWindow('BagWnd', true)");
        GameLoop.Step();
        LuaInstance.luaEnv.Run("uiMgr:CloseWindow('BagWnd', true, false)");
        GameLoop.Step();
    }

    static void ChangeRoom()
    {
        // Always show the same hint: hints have images of different sizes, which stay in memory until the next room change.
        Preferences.Set("HintsSeen", 0);
        CallLogin("ChangeRoom('harbour')", "entering");
        WaitForStage("room");
        Until(() => GameApp.Instance.UnitManager.Self is { BLoadSkinComplete: true });
    }

    /// <summary>Returns the process's own memory, without cached files, like task managers do.</summary>
    static long OwnMemory()
    {
        using var self = Process.GetCurrentProcess();
        return OperatingSystem.IsLinux()
            ? File.ReadLines("/proc/self/status")
                .Where(line => line.StartsWith("RssAnon:") || line.StartsWith("RssShmem:"))
                .Sum(line => long.Parse(line.Split(':')[1].Replace("kB", "")) * 1024)
            : self.PrivateMemorySize64;
    }

    /// <summary>Calls a function of the login script, and waits until the login has reached a stage.</summary>
    static void CallLogin(string call, string stage)
    {
        LuaInstance.luaEnv.Run($"require('LoginFlow').{call}");
        WaitForStage(stage);
    }

    static void WaitForStage(string stage) => Until(() => (string)LuaInstance.luaEnv.Run("return require('LoginFlow').stage")[0]! == stage);

    static void Until(Func<bool> condition)
    {
        while (!condition())
            GameLoop.Step();
    }
}

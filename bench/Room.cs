using System.Diagnostics;
using System.Globalization;
using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Scenes;
using Engine.Ui;
using Game;
using Play;
using Servers;
using Tovrin;

namespace Bench;

/// <summary>A player's way into a room of the sample world, and what the client weighs when he stands there.</summary>
static class Room
{
    /// <summary>What the program is told to become the servers.</summary>
    public const string Serving = "--servers";

    static readonly Lazy<double> loading = new(Enter);

    /// <summary>Kept, as they end with the pipe to them.</summary>
    static Process? servers;

    public static readonly Budget[] Budgets =
    [
        new("start: from the server's answer to standing in the room", 700, "ms", () => loading.Value),
        new("way: around the sea to the other end of the valley", 30, "ms", FindWay),
        new("memory: standing in the room", 300, "MB", Weigh),
        new("memory: left behind by 100 opened windows", 5, "MB", () => LeftBy(100, OpenAndClose)),
        new("memory: left behind by 20 changes of place", 3, "MB", () => LeftBy(20, ChangePlace)),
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

        long answered = 0;
        GNetManager.Instance.AddNetMsgReceiver(
            (uint)ServerMessageID.ServerEnterRoomRsp, _ => answered = Stopwatch.GetTimestamp());
        Decide("SignUp('ann', 'secret')", "servers");
        Decide("ChooseServer(1)", "roles");
        Decide("CreateRole { name = 'Ann', mod_id = 2 }", "room");
        Until(() => GameApp.Instance.UnitManager.Self is { BLoadSkinComplete: true });
        return Stopwatch.GetElapsedTime(answered).TotalMilliseconds;
    }

    /// <summary>What a click on the map costs the frame.</summary>
    static double FindWay()
    {
        _ = loading.Value;
        var map = GameApp.Instance.LevelManager!.WorldMap!;

        // Nobody begins with such a walk.
        map.FindPathToArea(Vector3.Zero, new Vector3(9, 0, 5), 0, out _);
        long begun = Stopwatch.GetTimestamp();
        map.FindPathToArea(new Vector3(317.6f, 0, 114.4f), new Vector3(-95.7f, 0, -117.2f), 0, out _);
        return Stopwatch.GetElapsedTime(begun).TotalMilliseconds;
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

    /// <summary>In a process of their own, as their memory is none of the client's.</summary>
    static string StartServers()
    {
        servers = Process.Start(new ProcessStartInfo(Environment.ProcessPath!, [Serving])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
        })!;
        return servers.StandardOutput.ReadLine()!;
    }

    /// <summary>As if the pictures lay in this memory too: they do where no graphics card has its own.</summary>
    static double Weigh()
    {
        _ = loading.Value;
        Until(() => GRoot.Instance.GetChild("LoadingWnd") == null);

        // The music is made now, which takes memory for a moment.
        long arrived = Stopwatch.GetTimestamp();
        Until(() => Stopwatch.GetElapsedTime(arrived).TotalSeconds > 5);
        return (OwnMemory() + Screen.Gpu.TextureBytes) / 1e6;
    }

    /// <param name="act">Done once before, as the first time makes what stays.</param>
    static double LeftBy(int times, Action act)
    {
        _ = Weigh();
        act();
        double before = Settled();
        for (int i = 0; i < times; i++)
            act();
        return Settled() - before;
    }

    /// <summary>What C#, scripts and pictures hold in megabytes, once nothing more is on its way out.</summary>
    static double Settled()
    {
        // Each collector lets go what the other one has held, a last movement may hold something, too, and the place's music is made.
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

    static void ChangePlace()
    {
        // Each time with the same hint: the figure beside it may be large, and its pictures stay until the next change.
        Preferences.Set("HintsSeen", 0);
        Decide("ChangeRoom('harbour')", "entering");
        Await("room");
        Until(() => GameApp.Instance.UnitManager.Self is { BLoadSkinComplete: true });
    }

    /// <summary>What task managers show: without files that the system holds in memory while there is room.</summary>
    static long OwnMemory()
    {
        using var self = Process.GetCurrentProcess();
        return OperatingSystem.IsLinux()
            ? File.ReadLines("/proc/self/status")
                .Where(line => line.StartsWith("RssAnon:") || line.StartsWith("RssShmem:"))
                .Sum(line => long.Parse(line.Split(':')[1].Replace("kB", "")) * 1024)
            : self.PrivateMemorySize64;
    }

    static void Decide(string call, string stage)
    {
        LuaInstance.luaEnv.Run($"require('LoginFlow').{call}");
        Await(stage);
    }

    static void Await(string stage) => Until(() => (string)LuaInstance.luaEnv.Run("return require('LoginFlow').stage")[0]! == stage);

    static void Until(Func<bool> condition)
    {
        while (!condition())
            GameLoop.Step();
    }
}

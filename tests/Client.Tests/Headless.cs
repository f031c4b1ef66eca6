using System.Collections.Concurrent;
using System.Diagnostics;
using System.Runtime.CompilerServices;
using Engine;
using Engine.Scenes;
using Google.Protobuf;
using Servers;

namespace Game.Tests;

/// <summary>
/// A client without a window that does nothing between the frames a test asks for. One per <see cref="FreshClient"/>.
/// </summary>
static class Headless
{
    /// <summary>A machine may be slow, and busy with other classes: only what never comes takes as long as this.</summary>
    public static readonly TimeSpan Patience = TimeSpan.FromSeconds(ClassProcesses.IsOneOfSeveral ? 120 : 30);

    static readonly ConcurrentQueue<string> errors = new();

    public static ManualTime Time { get; } = new(new DateTime(2026, 5, 1, 12, 0, 0, DateTimeKind.Utc));

    /// <summary>The error lines since the last look.</summary>
    public static string[] Errors
    {
        get
        {
            // A line that another thread adds meanwhile waits for the next look.
            var lines = new List<string>();
            while (errors.TryDequeue(out string? line))
                lines.Add(line);
            return [.. lines];
        }
    }

    /// <summary>Everything that was raised on the game since the start.</summary>
    public static List<string> Events { get; } = [];

    /// <summary>For tests that need frames, but less than the whole client.</summary>
    public static void Prepare()
    {
        Clock.Source = Time;
        Log.Written -= Hear;
        Log.Written += Hear;
    }

    /// <summary>The scripts of its windows would take part in what a test does.</summary>
    public static GameApp WithoutWindows() => new() { FairyManager = new NoFairyUtils() };

    /// <param name="game">By default one without windows.</param>
    public static GTCPConnectManager Start(GameApp? game = null)
    {
        Prepare();
        GCore.Instance!.GCoreStart(game ?? WithoutWindows());
        Frame();
        foreach (string name in typeof(GameMessage).GetFields().Select(field => (string)field.GetValue(null)!).Distinct())
            GameApp.Instance.AddEventListener(name, e => Events.Add(e.Type!));
        return GameApp.Instance.ConnectManager;
    }

    /// <summary>Starts to connect to a game server that tells the time.</summary>
    public static TimeProtocol Open(GTCPConnectManager manager, MessageServer server)
    {
        manager.serverIp = "127.0.0.1";
        manager.Port = server.Port;
        manager.ConnectAsync();
        var protocol = new TimeProtocol();
        manager.Connect!.AddProtocol(protocol);
        return protocol;
    }

    public static void Frame(double seconds = 0)
    {
        Time.Advance(seconds);
        Clock.NextFrame();
        MainThread.Run();
        World.Frame();
    }

    /// <summary>
    /// The bytes that frames of the same kind allocate. What other threads hand over falls into some of them, what a frame
    /// itself needs into all, so the least of a few stretches counts.
    /// </summary>
    public static long AllocatedBy(int frames, double seconds)
    {
        long least = long.MaxValue;
        for (int stretch = 0; stretch < 3; stretch++)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            for (int i = 0; i < frames; i++)
                Frame(seconds);
            least = Math.Min(least, GC.GetAllocatedBytesForCurrentThread() - before);
        }
        return least;
    }

    /// <summary>A frame in which time passes no faster than the game server answers pings: its line would count as dead.</summary>
    public static void FrameWithServer(double seconds)
    {
        // A ping goes out every second or two.
        const int Longest = 5;
        Frame(seconds);
        if (GameApp.Instance.ConnectManager.Connect is { } connection && Clock.RealTime - connection.StartConnectTime > Longest)
            AwaitOthers(() => !connection.Connected || Silence(connection) < Longest, () => $"no answer for {Silence(connection)} s");

        static double Silence(GTCPConnect connection) => TimeSpan.FromTicks(Clock.SteadyUtcNow.Ticks - connection.PongTick).TotalSeconds;
    }

    /// <summary>Lets the client's time pass.</summary>
    public static void Wait(double seconds)
    {
        const double FrameTime = 0.05;
        for (double passed = 0; passed < seconds; passed += FrameTime)
            FrameWithServer(FrameTime);
    }

    /// <summary>Runs frames until something is so. The client's time stands still meanwhile.</summary>
    /// <param name="seen">How it stands instead, should it never come true.</param>
    public static void Until(
        Func<bool> condition, [CallerArgumentExpression(nameof(condition))] string what = "", Func<string>? seen = null) =>
        Repeat(static () => Frame(), condition, what, seen);

    /// <summary>Waits for what other threads do, without a frame.</summary>
    public static void AwaitOthers(
        Func<bool> condition, Func<string> seen, [CallerArgumentExpression(nameof(condition))] string what = "") =>
        Repeat(static () => Thread.Yield(), condition, what, seen);

    /// <returns>All messages of a kind that come from now on.</returns>
    public static List<T> Received<T>() where T : IDeepCloneable<T>
    {
        var received = new List<T>();
        GNetManager.Instance.AddNetMsgReceiver(typeof(T), e => received.Add(((T)e.Data!).Clone()));
        return received;
    }

    static void Repeat(Action step, Func<bool> condition, string what, Func<string>? seen)
    {
        long start = Stopwatch.GetTimestamp();
        for (int steps = 1; !condition(); steps++)
        {
            if (Stopwatch.GetElapsedTime(start) > Patience)
            {
                Assert.Fail($"Never came true: {what}\nseen: {seen?.Invoke()}\nerrors: {string.Join('\n', Errors)}\n"
                    + $"last events: {string.Join(' ', LastEvents())}");
            }
            step();

            // What it waits for may need the processor.
            if (steps % 20 == 0)
                Thread.Sleep(1);
        }
    }

    /// <summary>Each once: some are raised all the time.</summary>
    static IEnumerable<string> LastEvents() => Events.AsEnumerable().Reverse().Distinct().Take(20).Reverse();

    /// <summary>That the disk is slow, which a file is then said to be, is no fault of the client.</summary>
    static void Hear(LogLevel level, string line)
    {
        if (level == LogLevel.Error && !line.EndsWith("用时超过5s，已跳过", StringComparison.Ordinal))
            errors.Enqueue(line);
    }
}

using System.Collections.Concurrent;
using System.Diagnostics;
using System.Runtime.CompilerServices;
using Engine;
using Engine.Scenes;
using Google.Protobuf;
using Servers;

namespace Game.Tests;

/// <summary>
/// A client without a window. It only runs the frames that a test requests. Each <see cref="FreshClient"/> has its own.
/// </summary>
static class Headless
{
    /// <summary>
    /// How long tests wait for a condition. Only failing tests take this long, even if the computer is slow and busy.
    /// </summary>
    public static readonly TimeSpan Patience = TimeSpan.FromSeconds(ClassProcesses.IsOneOfSeveral ? 120 : 30);

    static readonly ConcurrentQueue<string> errors = new();

    public static ManualTime Time { get; } = new(new DateTime(2026, 5, 1, 12, 0, 0, DateTimeKind.Utc));

    /// <summary>The errors that were logged since this property was last read.</summary>
    public static string[] Errors
    {
        get
        {
            // Lines that other threads add after this loop are returned by the next call.
            var lines = new List<string>();
            while (errors.TryDequeue(out string? line))
                lines.Add(line);
            return [.. lines];
        }
    }

    /// <summary>The names of all events since the start.</summary>
    public static List<string> Events { get; } = [];

    /// <summary>Lets a test run frames without starting the client.</summary>
    public static void Prepare()
    {
        Clock.Source = Time;
        Log.Written -= RecordError;
        Log.Written += RecordError;
    }

    /// <summary>A game without windows, because the scripts of windows would interfere with the test.</summary>
    public static GameApp WithoutWindows() => new() { FairyManager = new NoFairyUtils() };

    /// <param name="game">By default, a game without windows.</param>
    public static GTCPConnectManager Start(GameApp? game = null)
    {
        Prepare();
        GCore.Instance!.GCoreStart(game ?? WithoutWindows());
        Frame();
        foreach (string name in typeof(GameMessage).GetFields().Select(field => (string)field.GetValue(null)!).Distinct())
            GameApp.Instance.AddEventListener(name, e => Events.Add(e.Type!));
        return GameApp.Instance.ConnectManager;
    }

    /// <summary>Starts to connect to a game server that sends the time.</summary>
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

    /// <summary>Runs a complete frame, which also handles input, runs the timers of windows, and draws.</summary>
    public static void Step(double seconds)
    {
        Time.Advance(seconds);
        GameLoop.Step();
    }

    /// <summary>
    /// The bytes that frames allocate. Other threads can cause allocations in some frames, so this is the lowest of three
    /// measurements.
    /// </summary>
    public static long AllocatedBy(int frames, double seconds)
    {
        long lowest = long.MaxValue;
        for (int measurement = 0; measurement < 3; measurement++)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            for (int i = 0; i < frames; i++)
                Frame(seconds);
            lowest = Math.Min(lowest, GC.GetAllocatedBytesForCurrentThread() - before);
        }
        return lowest;
    }

    /// <summary>
    /// Runs a frame, and then waits for the game server if it hasn't responded to a ping for a while. Otherwise, the client could
    /// consider the connection lost, because its time passes much faster than real time.
    /// </summary>
    public static void FrameWithServer(double seconds)
    {
        // The client sends a ping every second or two.
        const int MaxSilence = 5;
        Frame(seconds);
        if (GameApp.Instance.ConnectManager is not { IsGameServerConnected: true, Connect: { } connection } manager || Silence() < MaxSilence)
            return;
        manager.SendPing();
        AwaitOthers(() => !connection.Connected || Silence() < MaxSilence, () => $"no response for {Silence()} s");

        double Silence() => TimeSpan.FromTicks(Clock.SteadyUtcNow.Ticks - connection.PongTick).TotalSeconds;
    }

    /// <summary>Runs frames until this much of the client's time has passed.</summary>
    public static void Wait(double seconds)
    {
        const double FrameTime = 0.05;
        for (double passed = 0; passed < seconds; passed += FrameTime)
            FrameWithServer(FrameTime);
    }

    /// <summary>Runs frames until the condition is true. The client's time stands still meanwhile.</summary>
    /// <param name="seen">Describes the actual state if the condition never becomes true.</param>
    public static void Until(
        Func<bool> condition, [CallerArgumentExpression(nameof(condition))] string what = "", Func<string>? seen = null) =>
        Repeat(static () => Frame(), condition, what, seen);

    /// <summary>
    /// Runs frames until the condition is true. The client's time passes at most five times as fast as real time. Otherwise, the
    /// client could give up before a busy server responds.
    /// </summary>
    public static void PassTimeUntil(Func<bool> condition, [CallerArgumentExpression(nameof(condition))] string what = "") =>
        Repeat(
            static () =>
            {
                Frame(0.05);
                Thread.Sleep(10);
            },
            condition, what, seen: null);

    /// <summary>Runs complete frames, which also handle input and draw, until the condition is true.</summary>
    public static void StepUntil(Func<bool> condition, [CallerArgumentExpression(nameof(condition))] string what = "") =>
        Repeat(GameLoop.Step, condition, what, seen: null);

    /// <summary>Waits for other threads without running frames.</summary>
    public static void AwaitOthers(
        Func<bool> condition, Func<string> seen, [CallerArgumentExpression(nameof(condition))] string what = "") =>
        Repeat(static () => Thread.Yield(), condition, what, seen);

    /// <returns>A list to which all messages of this type are added from now on.</returns>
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

            // Other threads may need the processor.
            if (steps % 20 == 0)
                Thread.Sleep(1);
        }
    }

    /// <summary>Contains each event only once, because some are raised all the time.</summary>
    static IEnumerable<string> LastEvents() => Events.AsEnumerable().Reverse().Distinct().Take(20).Reverse();

    /// <summary>Ignores the message that loading a file took too long, because that is the slow disk's fault.</summary>
    static void RecordError(LogLevel level, string line)
    {
        if (level == LogLevel.Error && !line.EndsWith("用时超过5s，已跳过", StringComparison.Ordinal))
            errors.Enqueue(line);
    }
}

using System.Diagnostics;
using Engine;
using Engine.Scenes;
using Game;
using Servers;
using Tovrin;

namespace Bench;

/// <summary>Handling of received messages on the main thread, from the socket's buffer to the event's listeners.</summary>
static class Message
{
    const int Count = 10_000;
    const int Rounds = 15;

    static readonly Lazy<(double Microseconds, double Bytes, double SentBytes)> measured = new(Measure);

    public static Budget[] Budgets { get; } =
    [
        new("message: decrypted and dispatched", "µs", () => measured.Value.Microseconds),
        new("message: allocated in addition to the message", 0, "B", () => measured.Value.Bytes),
        new("message: allocated when sending", 0, "B", () => measured.Value.SentBytes),
    ];

    static (double, double, double) Measure()
    {
        string folder = Directory.CreateTempSubdirectory("message-").FullName;
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(folder, recursive: true);
        using var database = new Database(folder);
        using var realm = new Realm(database);

        // Let the server send each message many times, so that a single request fills the client's queue.
        var server = realm.Games[0];
        server.Faults = new Faults { Flood = Count };
        server.Start();

        // Leave out the UI, because its scripts would log in and start to play.
        GCore.Instance!.GCoreStart(new GameApp { FairyManager = new NoFairyUtils() });
        Frame();
        var manager = GameApp.Instance.ConnectManager;
        manager.serverIp = "127.0.0.1";
        manager.Port = server.Port;
        manager.ConnectAsync();
        bool connected = false;
        GameApp.Instance.AddEventListener(GameMessage.ConnectMsg_Connect_Success, _ => connected = true);
        while (!connected)
            Frame();

        int received = 0;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_Time_Delay), _ => received++);
        var times = new double[Rounds];
        var bytes = new double[Rounds];
        double messageBytes = Budget.Bytes(static () => new Server_Time_Delay());
        for (int i = 0; i < Rounds; i++)
        {
            received = 0;

            // Stop handling messages until all have arrived, so that the network isn't measured.
            manager.EnableDealNetMsg(bEnable: false, GGameTcpConnect.Name);
            manager.SendNetMessage(new Client_Time_Delay { Timestamp = 1 });
            WaitForAll();
            manager.EnableDealNetMsg(bEnable: true, GGameTcpConnect.Name);
            long before = GC.GetAllocatedBytesForCurrentThread();
            long start = Stopwatch.GetTimestamp();
            while (received < Count)
                GNetManager.Instance.Update();
            times[i] = Stopwatch.GetElapsedTime(start).TotalMicroseconds / Count;
            bytes[i] = (double)(GC.GetAllocatedBytesForCurrentThread() - before) / Count - messageBytes;
        }
        Array.Sort(times);
        var move = new Client_Role_Move { X = 100, Z = 200 };

        // Round off hundredths of a byte, which the garbage collector wastes between its blocks. This can't hide an object for each
        // message, because that would add at least 24 bytes.
        return (times[Rounds / 2], Math.Round(bytes.Min(), 1), Budget.Bytes(() => manager.SendNetMessage(move)));
    }

    /// <summary>Waits until no more data arrives.</summary>
    static void WaitForAll()
    {
        long before = -1;
        for (long now = 0; now != before; now = Singleton<NetStreamLogger>.Instance.ServerRawAllBytes)
        {
            before = now;
            Thread.Sleep(100);
        }
    }

    static void Frame()
    {
        MainThread.Run();
        Clock.NextFrame();
        World.Frame();
    }
}

using System.Collections.Concurrent;
using Engine;

namespace Game;

/// <summary>
/// A TCP connection. Sockets are used on other threads, but messages are handled and events raised only on the main thread, in
/// <see cref="Update"/>.
/// </summary>
[NotReplaceable]
[ForScripts]
public class GTCPConnect : IConnect
{
    /// <summary>
    /// In seconds per frame. If many messages are waiting, handling them may take longer; see <see cref="MaxDelay"/>.
    /// </summary>
    const double MaxHandlingTime = 0.020;

    /// <summary>In frames. Each frame handles at least 1 / MaxDelay of the waiting messages.</summary>
    const int MaxDelay = 20;

    readonly ConcurrentQueue<(TcpLink? Link, string Type, object? Data)> events = new();
    readonly int sendLength;
    TcpLink? link;
    byte[] buffer = new byte[4096];

    /// <param name="sendLength">The size of the send buffer.</param>
    public GTCPConnect(int sendLength) => this.sendLength = sendLength;

    /// <summary>For tests: received bytes are ignored, as if the server were silent.</summary>
    public static bool sStopAllNetMsgReceive { get; set; }

    /// <summary>For tests: received messages are ignored.</summary>
    public static bool sDisable { get; set; }

    /// <summary>Log what is sent and received.</summary>
    public static bool g_bDebugNet { get; set; }

    public override bool Connected => link is { Connected: true };

    public override bool Connecting => link is { Connecting: true };

    /// <summary>When the last pong arrived, in steady UTC ticks. Its event is only raised in the next frame.</summary>
    public long PongTick => link?.PongTick ?? 0;

    /// <summary>Whether the receive buffer is full, so that not even a pong can arrive.</summary>
    public bool IsFull => link is { IsFull: true };

    /// <summary>When it started to connect, in seconds of real time.</summary>
    public double StartConnectTime { get; private set; }

    /// <returns>False if there is no address.</returns>
    public override bool ConnectAsync()
    {
        if (string.IsNullOrEmpty(HostName) || Port < 1)
            return false;
        StartConnectTime = Clock.RealTime;
        DispatchEvent(EVENT_NET_CONNECT_RESET);
        Close(byReset: true);
        link = new TcpLink(TcpLink.MaxFrameLength + 1, sendLength, (from, type, data) => events.Enqueue((from, type, data)));
        link.Start(HostName, Port);
        return true;
    }

    /// <param name="byReset">Keep listeners and protocols, because the connection will be used again.</param>
    public override void Close(bool byReset)
    {
        if (!byReset)
        {
            Destroy();
            return;
        }
        if (Connected)
            DispatchEvent(EVENT_NET_CONNECT_CLOSE);
        link?.Close();
        link = null;
    }

    public override void Destroy()
    {
        base.Destroy();
        ClearEvent();
        link?.Close();
        link = null;
    }

    public override bool Send(ControlFlag control, ReadOnlySpan<byte> body)
    {
        if (link is not { Ended: false })
            return false;
        if (link.Send(control, body))
        {
            if (g_bDebugNet)
                Log.Info($"{ConnectName} sends {control}: {body.Length} bytes");
            return true;
        }
        Log.Error($"{ConnectName} can't send {body.Length} bytes: the send buffer is full");
        return false;
    }

    public override void Fail(string reason)
    {
        Log.Error($"{ConnectName} fails: {reason}");
        DispatchEvent(EVENT_NET_CONNECT_ERROR, TcpLink.ConnectFailed);
    }

    public override void Update()
    {
        // Handle messages before events: a server may send important messages right before it closes the connection. If there are many,
        // or if handling is paused, this takes several frames.
        int eventCount = events.Count;
        DealMessages();
        if (link is { Ended: true } && link.HasMessage())
            return;
        for (; eventCount > 0 && events.TryDequeue(out var raised); eventCount--)
        {
            // Ignore events of previous links.
            if (raised.Link == null || raised.Link == link)
                base.DispatchEvent(raised.Type, raised.Data);
        }
        base.Update();
    }

    /// <summary>Raises the event in the next update.</summary>
    public override bool DispatchEvent(string type, object? data = null)
    {
        events.Enqueue((null, type, data));
        return true;
    }

    void DealMessages()
    {
        var current = link;
        int waiting = current?.PendingMessages ?? 0;
        double start = Clock.RealTime;
        for (int handled = 0; current?.HasMessage() == true && handled < waiting; handled++)
        {
            if (!CanBDealNetMsg || Clock.RealTime - start > MaxHandlingTime && handled * MaxDelay >= waiting)
                return;
            int length = current.TakeMessage(ref buffer);
            if (g_bDebugNet)
                Log.Info($"{ConnectName} received {length} bytes");
            if (isRunning && !sDisable)
                DealProtocol(buffer.AsMemory(0, length));
            // The message may have closed the connection.
            if (link != current)
                return;
        }
    }
}

using System.Collections.Concurrent;
using Engine;

namespace Game;

/// <summary>
/// A named connection over TCP. The sockets work on other threads; messages are dealt with and events raised in
/// <see cref="Update"/> alone, on the main thread.
/// </summary>
[NotReplaceable]
public class GTCPConnect : IConnect
{
    /// <summary>Seconds of a frame that messages may take, unless so many wait that they would never be through.</summary>
    const double LongestDealing = 0.020;

    /// <summary>At least this part of the waiting messages is dealt with in each frame.</summary>
    const int LongestDelay = 20;

    readonly ConcurrentQueue<(TcpLink? Link, string Type, object? Data)> events = new();
    readonly int sendLength;
    TcpLink? link;
    byte[] buffer = new byte[4096];

    /// <param name="sendLength">How many bytes may wait to be sent.</param>
    public GTCPConnect(int sendLength) => this.sendLength = sendLength;

    public override bool Connected => link is { Connected: true };

    public override bool Connecting => link is { Connecting: true };

    /// <summary>When the latest pong came in: steady UTC ticks. Its event comes later, after a long frame much later.</summary>
    public long PongTick => link?.PongTick ?? 0;

    /// <summary>Messages wait in such numbers that nothing more can come in, not even a pong.</summary>
    public bool IsFull => link is { IsFull: true };

    /// <summary>When it began to connect, in seconds of real time.</summary>
    public double StartConnectTime { get; private set; }

    /// <returns>False without an address.</returns>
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

    /// <param name="byReset">The connection will be used again; otherwise its listeners and families go too.</param>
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
            return true;
        Log.Error($"{ConnectName} can't send {body.Length} bytes: too many wait already");
        return false;
    }

    public override void Fail(string reason)
    {
        Log.Error($"{ConnectName} fails: {reason}");
        DispatchEvent(EVENT_NET_CONNECT_ERROR, TcpLink.ConnectFailed);
    }

    public override void Update()
    {
        // What happened before the messages are looked at comes after them: the last words of a server that hangs up count.
        int happened = events.Count;
        DealMessages();
        for (; happened > 0 && events.TryDequeue(out var raised); happened--)
        {
            // What an earlier link still had to say is of no interest.
            if (raised.Link == null || raised.Link == link)
                base.DispatchEvent(raised.Type, raised.Data);
        }
        base.Update();
    }

    /// <summary>Events of the connection reach their listeners in the next update.</summary>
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
        for (int dealt = 0; current?.HasMessage() == true && dealt < waiting; dealt++)
        {
            if (!CanBDealNetMsg || Clock.RealTime - start > LongestDealing && dealt * LongestDelay >= waiting)
                return;
            int length = current.TakeMessage(ref buffer);
            if (isRunning)
                DealProtocol(buffer.AsMemory(0, length));
            // The message may have closed the connection.
            if (link != current)
                return;
        }
    }
}

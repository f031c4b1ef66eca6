using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;
using Engine;

namespace Game;

/// <summary>
/// One TCP connection from its first packet to its last. One loop receives and cuts frames, one sends; the main thread
/// takes messages out of one ring and puts frames into the other, and never waits.
/// </summary>
[NotReplaceable]
sealed class TcpLink
{
    /// <summary>The longest frame that is accepted, with its header.</summary>
    public const int MaxFrameLength = 0x100000;

    public const string ConnectFailed = "<color=white> 连接服务器失败</color>";

    /// <summary>Linux's number for the milliseconds that something may be on its way, which it has beyond the usual options.</summary>
    const int UserTimeout = 18;

    /// <summary>Whatever doesn't arrive by then shows that a line is dead.</summary>
    static readonly TimeSpan timeToArrive = TimeSpan.FromSeconds(20);

    /// <summary>A server that doesn't read can't keep a closed connection for longer.</summary>
    static readonly TimeSpan longestGoodbye = TimeSpan.FromSeconds(1);

    static Task goodbyes = Task.CompletedTask;

    readonly GMemoryStream received;
    readonly GMemoryStream toSend;
    readonly Action<TcpLink, string, object?> report;
    readonly Socket socket = new(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
    readonly Signal roomToReceive = new();
    readonly Signal framesToSend = new();
    readonly Lock writing = new();
    volatile State state = State.Connecting;
    int pendingMessages;
    long pongTick;
    Task running = Task.CompletedTask;
    string remoteIp = "";
    int remotePort;

    /// <param name="report">Told what happens, on any thread: the event's name and its data.</param>
    public TcpLink(int receiveLength, int sendLength, Action<TcpLink, string, object?> report)
    {
        received = GConnectBufferPool.Pop(receiveLength);
        toSend = GConnectBufferPool.Pop(sendLength);
        this.report = report;
    }

    enum State
    {
        Connecting,
        Connected,

        /// <summary>What was said before goodbye still goes out.</summary>
        Closing,
        Ended,
    }

    public bool Connecting => state == State.Connecting;

    public bool Connected => state == State.Connected;

    public bool Ended => state == State.Ended;

    /// <summary>When the latest pong came in, whenever it is dealt with: steady UTC ticks.</summary>
    public long PongTick => Volatile.Read(ref pongTick);

    /// <summary>Messages received and not yet taken.</summary>
    public int PendingMessages => Volatile.Read(ref pendingMessages);

    /// <summary>Nothing can be received until messages are taken, not even a pong.</summary>
    public bool IsFull => received.Room.IsEmpty;

    public void Start(string host, int port)
    {
        var connecting = Task.Run(() => Connect(host, port));
        MainThread.Awaited?.Invoke(connecting);
        running = Task.Run(() => Run(connecting));
    }

    /// <summary>
    /// Ends it without a report, once the server has what was sent before. Called once, by the owner, who does not touch
    /// it again.
    /// </summary>
    public void Close()
    {
        if (Interlocked.CompareExchange(ref state, State.Closing, State.Connected) == State.Connected)
        {
            framesToSend.Raise();
            roomToReceive.Raise();
            Task.Delay(longestGoodbye).ContinueWith(_ => End(), TaskScheduler.Default);
        }
        else
        {
            End();
        }
        goodbyes = Task.WhenAll(goodbyes, running);

        // The loops may still hold the rings for a moment.
        running.ContinueWith(_ => MainThread.Post(() =>
        {
            GConnectBufferPool.Push(received);
            GConnectBufferPool.Push(toSend);
        }), TaskScheduler.Default);
    }

    /// <summary>Other systems give up a dead line soon, Linux only after a quarter of an hour.</summary>
    public static void NoticeDeath(Socket connected)
    {
        if (OperatingSystem.IsLinux())
            connected.SetRawSocketOption((int)SocketOptionLevel.Tcp, UserTimeout, BitConverter.GetBytes((int)timeToArrive.TotalMilliseconds));
    }

    /// <summary>For the program's end, which would cut off what is still going out.</summary>
    public static void AwaitGoodbyes() => Task.WaitAny([goodbyes], longestGoodbye);

    /// <summary>Puts a frame among those to be sent, whole or not at all. Callable from any thread.</summary>
    public bool Send(ControlFlag control, ReadOnlySpan<byte> body)
    {
        Span<byte> header = stackalloc byte[sizeof(uint)];
        HeadReader.Write(header, control, body.Length);
        lock (writing)
        {
            int at = toSend.Tail;
            if (!toSend.AddBuffer(header, ref at) || !toSend.AddBuffer(body, ref at))
                return false;
            toSend.Tail = at;
        }
        framesToSend.Raise();
        return true;
    }

    /// <summary>Whether a message waits. Frees the room of pings and pongs before it.</summary>
    public bool HasMessage()
    {
        while (received.DealedHeader != received.Header)
        {
            var head = HeadAt(received.DealedHeader);
            if (head.Control == ControlFlag.Data)
                return true;
            Free(head.FrameLength);
        }
        return false;
    }

    /// <summary>Takes the message that waits, and makes room for new ones.</summary>
    /// <param name="buffer">Replaced when it is too small.</param>
    public int TakeMessage(ref byte[] buffer)
    {
        var head = HeadAt(received.DealedHeader);
        if (buffer.Length < head.BodyLength)
            buffer = new byte[head.BodyLength * 2];
        received.CopyBuffer(buffer.AsSpan(0, head.BodyLength), received.DealedHeader + head.HeaderLength);
        Interlocked.Decrement(ref pendingMessages);
        Free(head.FrameLength);
        return head.BodyLength;
    }

    async Task Run(Task<bool> connecting)
    {
        if (!await connecting)
            return;
        var sending = Guard(SendFrames);
        await Guard(ReceiveFrames);
        await sending;
    }

    async Task<bool> Connect(string host, int port)
    {
        try
        {
            await socket.ConnectAsync(host, port);
            NoticeDeath(socket);
            var remote = (IPEndPoint)socket.RemoteEndPoint!;
            remoteIp = (remote.Address.IsIPv4MappedToIPv6 ? remote.Address.MapToIPv4() : remote.Address).ToString();
            remotePort = remote.Port;
            Log.Info($"See IP:{remoteIp},Port:{remotePort}");
        }
        catch (Exception e)
        {
            if (End())
            {
                Log.Error($"Connecting to {host}:{port} failed: {e.Message}");
                report(this, IConnect.EVENT_NET_CONNECT_CONNECTED, false);
                report(this, IConnect.EVENT_NET_CONNECT_ERROR, ConnectFailed);
            }
            return false;
        }
        if (Interlocked.CompareExchange(ref state, State.Connected, State.Connecting) != State.Connecting)
            return false;
        report(this, IConnect.EVENT_NET_CONNECT_CONNECTED, true);
        return true;
    }

    /// <summary>Whichever loop ends first ends the other, and the connection with them.</summary>
    async Task Guard(Func<Task> loop)
    {
        string reason = "the server has closed it";
        try
        {
            await loop();
        }
        catch (SocketException e)
        {
            reason = $"{e.SocketErrorCode}, {e.Message}";
        }
        catch (InvalidDataException e)
        {
            reason = e.Message;
        }
        catch (Exception e)
        {
            reason = e.ToString();
        }
        bool wanted = state == State.Closing;
        if (!End() || wanted)
            return;
        Log.Error($"The connection to {remoteIp}:{remotePort} is lost: {reason}");
        report(this, IConnect.EVENT_NET_CONNECT_ERROR, "<color=white> 与服务器连接断开</color>");
    }

    async Task SendFrames()
    {
        while (state != State.Ended)
        {
            // Read first: what was sent before the goodbye is in the ring by then.
            bool closing = state == State.Closing;
            var frames = toSend.Content;
            if (frames.IsEmpty)
            {
                if (closing)
                {
                    // The server hangs up when it has read everything; a pong would come too late.
                    socket.Shutdown(SocketShutdown.Send);
                    while (state != State.Ended)
                        await framesToSend.Wait();
                    return;
                }
                await framesToSend.Wait();
                continue;
            }
            int count = await socket.SendAsync(frames);
            toSend.Header += count;
            Singleton<NetStreamLogger>.Instance.LogRawClientLength(remoteIp, remotePort, count);
        }
    }

    async Task ReceiveFrames()
    {
        while (state != State.Ended)
        {
            // The owner takes no more messages: their room is free.
            if (state == State.Closing)
                received.DealedHeader = received.Header;
            var room = received.Room;
            if (room.IsEmpty)
            {
                // Handling is paused or slow: the server waits until there is room again.
                await roomToReceive.Wait();
                continue;
            }
            int count = await socket.ReceiveAsync(room);
            if (count == 0)
                return;
            received.Tail += count;
            CutFrames();
            Singleton<NetStreamLogger>.Instance.LogRawServerLength(remoteIp, remotePort, count);
        }
    }

    /// <summary>Passes on all frames that are complete.</summary>
    /// <exception cref="InvalidDataException">The server breaks the rules: nothing after that can be trusted.</exception>
    void CutFrames()
    {
        while (true)
        {
            int available = received.GetLength(received.Header, received.Tail);
            if (available < sizeof(uint))
                return;
            var head = HeadAt(received.Header);
            if (head.FrameLength > MaxFrameLength)
                throw new InvalidDataException($"超过了单条协议极限，发送的协议长：{head.FrameLength}");
            if (available < head.HeaderLength)
                return;
            if (head.Magic && WordAt(received.Header + sizeof(uint)) is not 0 and uint magic)
                throw new InvalidDataException($"Wrong Magic:{magic}");
            if (available < head.FrameLength)
                return;
            Pass(head);
            received.Header += head.FrameLength;
        }
    }

    void Pass(HeadReader head)
    {
        switch (head.Control)
        {
            case ControlFlag.Data:
                Interlocked.Increment(ref pendingMessages);
                break;
            case ControlFlag.Ping:
                Send(ControlFlag.Pong, []);
                break;
            case ControlFlag.Pong:
                Volatile.Write(ref pongTick, Clock.SteadyUtcNow.Ticks);
                report(this, IConnect.EVENT_NET_CONNECT_RECEIVE_PONG, null);
                break;
            case ControlFlag.Close:
                uint reason = head.BodyLength < sizeof(ushort) ? 0 : WordAt(received.Header + head.HeaderLength) & 0xFFFF;
                Log.Info($"Received Close Protocol.Reason:{reason}");
                break;
        }
    }

    /// <returns>False when it had ended before.</returns>
    bool End()
    {
        if (Interlocked.Exchange(ref state, State.Ended) == State.Ended)
            return false;
        socket.Dispose();
        roomToReceive.Raise();
        framesToSend.Raise();
        return true;
    }

    HeadReader HeadAt(int place) => new(WordAt(place));

    uint WordAt(int place)
    {
        Span<byte> word = stackalloc byte[sizeof(uint)];
        received.CopyBuffer(word, place);
        return BinaryPrimitives.ReadUInt32LittleEndian(word);
    }

    void Free(int length)
    {
        received.DealedHeader += length;
        roomToReceive.Raise();
    }
}

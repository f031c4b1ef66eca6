using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;
using Engine;

namespace Game;

/// <summary>
/// A TCP connection from opening to closing. One loop receives and another sends. The main thread exchanges data with them through
/// two ring buffers, so it never waits.
/// </summary>
[NotReplaceable]
sealed class TcpLink
{
    /// <summary>The maximum length of a frame, including its header.</summary>
    public const int MaxFrameLength = 0x100000;

    public const string ConnectFailed = "<color=white> 连接服务器失败</color>"; // "The server can't be reached"

    /// <summary>Linux's socket option TCP_USER_TIMEOUT: how many milliseconds sent data may stay unacknowledged.</summary>
    const int UserTimeout = 18;

    /// <summary>If sent data isn't acknowledged within this time, the connection is lost.</summary>
    static readonly TimeSpan userTimeout = TimeSpan.FromSeconds(20);

    /// <summary>How long closing may take, even if the server doesn't read.</summary>
    static readonly TimeSpan maxClosingTime = TimeSpan.FromSeconds(1);

    static Task closingLinks = Task.CompletedTask;

    readonly GMemoryStream received;
    readonly GMemoryStream toSend;
    readonly Action<TcpLink, string, object?> report;
    readonly Socket socket = new(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
    readonly Signal roomToReceive = new();
    readonly Signal framesToSend = new();
    readonly Lock writeLock = new();
    volatile State state = State.Connecting;
    int pendingMessages;
    long pongTick;
    Task running = Task.CompletedTask;
    string remoteIp = "";
    int remotePort;

    /// <param name="report">Called with the name and data of each event, on any thread.</param>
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

        /// <summary>Data that was sent before closing is still being transmitted.</summary>
        Closing,
        Ended,
    }

    public bool Connecting => state == State.Connecting;

    public bool Connected => state == State.Connected;

    public bool Ended => state == State.Ended;

    /// <summary>When the last pong arrived, in steady UTC ticks.</summary>
    public long PongTick => Volatile.Read(ref pongTick);

    /// <summary>The number of received messages that weren't taken yet.</summary>
    public int PendingMessages => Volatile.Read(ref pendingMessages);

    /// <summary>Whether nothing more can be received until messages are taken.</summary>
    public bool IsFull => received.Room.IsEmpty;

    public void Start(string host, int port)
    {
        var connecting = Task.Run(() => Connect(host, port));
        Clock.Source.OnTaskStarted(connecting);
        running = Task.Run(() => Run(connecting));
    }

    /// <summary>
    /// Closes the connection once everything was sent. Raises no event. Don't use the object afterwards.
    /// </summary>
    public void Close()
    {
        if (Interlocked.CompareExchange(ref state, State.Closing, State.Connected) == State.Connected)
        {
            framesToSend.Raise();
            roomToReceive.Raise();
            Task.Delay(maxClosingTime).ContinueWith(_ => End(), TaskScheduler.Default);
        }
        else
        {
            End();
        }
        closingLinks = Task.WhenAll(closingLinks, running);

        // The loops may still use the buffers for a moment.
        running.ContinueWith(_ => MainThread.Post(() =>
        {
            GConnectBufferPool.Push(received);
            GConnectBufferPool.Push(toSend);
        }), TaskScheduler.Default);
    }

    /// <summary>By default, Linux notices lost connections only after 15 minutes.</summary>
    public static void DetectLostConnection(Socket connected)
    {
        if (OperatingSystem.IsLinux())
            connected.SetRawSocketOption((int)SocketOptionLevel.Tcp, UserTimeout, BitConverter.GetBytes((int)userTimeout.TotalMilliseconds));
    }

    /// <summary>Call this before the program exits. Otherwise, data that is still being sent would be lost.</summary>
    public static void AwaitClosing() => Task.WaitAny([closingLinks], maxClosingTime);

    /// <summary>Queues a frame. Can be called from any thread. Returns false if the buffer is full.</summary>
    public bool Send(ControlFlag control, ReadOnlySpan<byte> body)
    {
        Span<byte> header = stackalloc byte[sizeof(uint)];
        HeadReader.Write(header, control, body.Length);
        lock (writeLock)
        {
            int at = toSend.Tail;
            if (!toSend.AddBuffer(header, ref at) || !toSend.AddBuffer(body, ref at))
                return false;
            toSend.Tail = at;
        }
        framesToSend.Raise();
        return true;
    }

    /// <summary>Whether there is a message to take. Removes pings and pongs before it.</summary>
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

    /// <summary>Takes the next message.</summary>
    /// <param name="buffer">Replaced if it is too small.</param>
    /// <returns>The length of the message.</returns>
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
            DetectLostConnection(socket);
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

    /// <summary>Runs a loop. When it ends, the connection is closed, which ends the other loop too.</summary>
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
        bool isExpected = state == State.Closing;
        if (!End() || isExpected)
            return;
        Log.Error($"The connection to {remoteIp}:{remotePort} is lost: {reason}");
        report(this, IConnect.EVENT_NET_CONNECT_ERROR, "<color=white> 与服务器连接断开</color>"); // "The connection to the server is lost"
    }

    async Task SendFrames()
    {
        while (state != State.Ended)
        {
            // Check this before reading the buffer, which then contains everything that was sent before closing.
            bool closing = state == State.Closing;
            var frames = toSend.Content;
            if (frames.IsEmpty)
            {
                if (closing)
                {
                    // The server closes the connection when it has read everything.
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
            // Nobody takes messages any more, so free their bytes.
            if (state == State.Closing)
                received.DealedHeader = received.Header;
            var room = received.Room;
            if (room.IsEmpty)
            {
                // Handling is paused or slow. The server must wait until there is room again.
                await roomToReceive.Wait();
                continue;
            }
            int count = await socket.ReceiveAsync(room);
            if (count == 0)
                return;
            if (GTCPConnect.sStopAllNetMsgReceive)
                continue;
            received.Tail += count;
            CutFrames();
            Singleton<NetStreamLogger>.Instance.LogRawServerLength(remoteIp, remotePort, count);
        }
    }

    /// <summary>Handles all complete frames.</summary>
    /// <exception cref="InvalidDataException">A frame is invalid, so the following bytes can't be interpreted.</exception>
    void CutFrames()
    {
        while (true)
        {
            int available = received.GetLength(received.Header, received.Tail);
            if (available < sizeof(uint))
                return;
            var head = HeadAt(received.Header);
            if (head.FrameLength > MaxFrameLength)
                throw new InvalidDataException($"超过了单条协议极限，发送的协议长：{head.FrameLength}"); // "The frame is too long"
            if (available < head.HeaderLength)
                return;
            if (head.Magic && WordAt(received.Header + sizeof(uint)) is not 0 and uint magic)
                throw new InvalidDataException($"Wrong Magic:{magic}");
            if (available < head.FrameLength)
                return;
            HandleFrame(head);
            received.Header += head.FrameLength;
        }
    }

    void HandleFrame(HeadReader head)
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

    /// <returns>False if the connection had already ended.</returns>
    bool End()
    {
        if (Interlocked.Exchange(ref state, State.Ended) == State.Ended)
            return false;
        socket.Dispose();
        roomToReceive.Raise();
        framesToSend.Raise();
        return true;
    }

    HeadReader HeadAt(int offset) => new(WordAt(offset));

    uint WordAt(int offset)
    {
        Span<byte> word = stackalloc byte[sizeof(uint)];
        received.CopyBuffer(word, offset);
        return BinaryPrimitives.ReadUInt32LittleEndian(word);
    }

    void Free(int length)
    {
        received.DealedHeader += length;
        roomToReceive.Raise();
    }
}

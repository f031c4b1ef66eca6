using System.Buffers.Binary;
using System.Net.Sockets;
using System.Threading.Channels;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>A client's connection as the server sees it: frames, key exchange, cipher and counting.</summary>
/// <param name="patience">How long a client may say nothing; then it is asked for a sign of life, once.</param>
public sealed class Peer(
    Socket socket, Faults faults, bool crypto, TimeSpan patience, Action<Peer, uint, ByteString> receive)
{
    const uint Ping = 1;
    const uint Pong = 2;

    /// <summary>Clients send no longer frames.</summary>
    const uint MaxFrameLength = 256 * 1024;

    /// <summary>Clients hang up at longer ones, which would shut them out wherever they hear such a thing again.</summary>
    const int MaxMessageLength = 1_000_000;

    /// <summary>So many bytes may wait for a client that doesn't read.</summary>
    const int MaxQueuedBytes = 16 * 1024 * 1024;

    readonly NetworkStream stream = new(socket, ownsSocket: true);
    readonly Channel<byte[]> outgoing = Channel.CreateUnbounded<byte[]>();
    readonly Lock sending = new();
    byte[]? key;
    Sequence? received;
    Sequence? sent;
    int frames;
    int waiting;

    /// <summary>Counts the pongs that the client answered pings with.</summary>
    public int Pongs { get; private set; }

    public int Pings { get; private set; }

    /// <summary>Reads and answers until the connection ends.</summary>
    internal async Task Run()
    {
        var writing = Write();
        try
        {
            var header = new byte[sizeof(uint)];
            var limiter = new RateLimiter();
            while (true)
            {
                await Read(header);
                uint word = BinaryPrimitives.ReadUInt32LittleEndian(header);
                uint length = word & 0xFFFFFF;
                if (length > MaxFrameLength)
                    throw new InvalidDataException($"a frame has {length} bytes");
                var body = new byte[length];
                await Read(body);
                Handle(word >> 30, body);
                await limiter.Throttle();
            }
        }
        catch (Exception e) when (e is IOException or ObjectDisposedException)
        {
            // That is how connections end.
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"A client is thrown out: {e.Message}");
        }
        Drop();
        await writing;
    }

    /// <summary>Queues a message; callable from any thread.</summary>
    public void Send(ServerMessageID id, IMessage message)
    {
        for (int i = 0; i < faults.Flood; i++)
        {
            lock (sending)
            {
                if (sent == null)
                    throw new InvalidOperationException("There is no key yet.");
                var body = message.ToByteString();
                if (body.Length > MaxMessageLength)
                {
                    Console.Error.WriteLine($"{id} isn't sent: no client reads {body.Length} bytes");
                    return;
                }
                Send(new MsgHead
                {
                    Id = (uint)id,
                    Data = key == null ? body : ByteString.CopyFrom(Cipher.Apply(key, body.Span)),
                    Seed = sent.Next(),
                });
            }
        }
    }

    /// <summary>As many of a long list as clients read in one message, with something left for what else it says.</summary>
    public static IEnumerable<T> TakeWhatFits<T>(IEnumerable<T> list) where T : IMessage
    {
        int room = MaxMessageLength * 4 / 5;
        return list.TakeWhile(one => (room -= one.CalculateSize() + 2 * sizeof(uint)) > 0);
    }

    public void SendPing() => SendFrame(Ping, []);

    /// <summary>Queues bytes as they are, whatever they mean to the client.</summary>
    public void SendRaw(byte[] bytes)
    {
        if (Interlocked.Add(ref waiting, bytes.Length) <= MaxQueuedBytes)
            outgoing.Writer.TryWrite(bytes);
        else
            Drop();
    }

    /// <summary>Ends the connection when the client has heard why.</summary>
    public void Dismiss(ServerMessageID why, IMessage message)
    {
        Send(why, message);
        outgoing.Writer.TryComplete();
    }

    /// <summary>Ends the connection at once.</summary>
    public void Drop()
    {
        outgoing.Writer.TryComplete();
        stream.Dispose();
    }

    async Task Read(byte[] bytes)
    {
        var reading = stream.ReadExactlyAsync(bytes).AsTask();
        try
        {
            await reading.WaitAsync(patience);
        }
        catch (TimeoutException)
        {
            if (!faults.Silent)
                SendPing();
            await reading.WaitAsync(patience);
        }
    }

    void Handle(uint kind, byte[] body)
    {
        if (faults.Silent)
            return;
        if (kind == Ping)
        {
            Pings++;
            if (!faults.Deaf)
                SendFrame(Pong, []);
        }
        else if (kind == Pong)
        {
            Pongs++;
        }
        else if (kind == 0)
        {
            Handle(MsgHead.Parser.ParseFrom(body));
        }
    }

    void Handle(MsgHead message)
    {
        if (message.Id == (uint)ClientMessageID.ClientExchangeKeyRequest)
        {
            ExchangeKeys(Client_ExchangeKeyRequest.Parser.ParseFrom(message.Data));
            return;
        }
        int expected = received?.Next() ?? throw new InvalidDataException($"message {message.Id} came before the key exchange");
        if (message.Seed != expected)
            throw new InvalidDataException($"message {message.Id} is number {message.Seed} where {expected} was due");
        receive(this, message.Id, key == null ? message.Data : ByteString.CopyFrom(Cipher.Apply(key, message.Data.Span)));
    }

    void ExchangeKeys(Client_ExchangeKeyRequest request)
    {
        var exchange = new KeyExchange();
        var response = new Server_ExchangeKeyResponse
        {
            PublicKey = faults.Keyless ? ByteString.Empty : ByteString.CopyFrom(exchange.PublicKey),
            Crypto = crypto,
            SeedCli = Random.Shared.Next(),
            SeedSvr = Random.Shared.Next(),
        };
        lock (sending)
        {
            Send(new MsgHead { Id = (uint)ServerMessageID.ServerExchangeKeyResponse, Data = response.ToByteString() });
            key = crypto ? exchange.Agree(request.PublicKey.Span) : null;
            received = new Sequence(response.SeedCli);
            sent = new Sequence(faults.Miscount ? response.SeedSvr + 1 : response.SeedSvr);
        }
    }

    void Send(MsgHead message) => SendFrame(0, message.ToByteArray());

    void SendFrame(uint kind, ReadOnlySpan<byte> body)
    {
        var frame = new byte[sizeof(uint) + body.Length];
        BinaryPrimitives.WriteUInt32LittleEndian(frame, kind << 30 | (uint)body.Length);
        body.CopyTo(frame.AsSpan(sizeof(uint)));
        SendRaw(frame);
    }

    async Task Write()
    {
        int left = faults.Cut ?? int.MaxValue;
        try
        {
            await foreach (var frame in outgoing.Reader.ReadAllAsync())
            {
                if (faults.Corrupt is int every && ++frames % every == 0)
                    frame[^1] ^= 0x55;
                for (int at = 0; at < frame.Length && left > 0;)
                {
                    if (faults.Delay > 0)
                        await Task.Delay(faults.Delay);
                    int piece = Math.Min(Math.Min(frame.Length - at, faults.Split ?? int.MaxValue), left);
                    await stream.WriteAsync(frame.AsMemory(at, piece));
                    at += piece;
                    left -= faults.Cut == null ? 0 : piece;
                }
                Interlocked.Add(ref waiting, -frame.Length);
                if (left == 0)
                    Drop();
            }

            // To hang up now could take the last words back. The client does it when it has read them, or is made to.
            socket.Shutdown(SocketShutdown.Send);
            _ = Task.Delay(patience).ContinueWith(_ => Drop(), TaskScheduler.Default);
        }
        catch (Exception e) when (e is IOException or SocketException or ObjectDisposedException)
        {
            Drop();
        }
    }
}

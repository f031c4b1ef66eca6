using System.Buffers.Binary;
using System.Net.Sockets;
using System.Threading.Channels;
using Google.Protobuf;
using Tovrin;

namespace Servers;

/// <summary>The server's side of a connection: frames, key exchange, encryption and sequence numbers.</summary>
/// <param name="timeout">After this time without data, the client gets a ping; after twice the time, it is disconnected.</param>
public sealed class Peer(
    Socket socket, Faults faults, bool crypto, TimeSpan timeout, Action<Peer, uint, ByteString> receive)
{
    // The kinds of frames.
    const uint Message = 0;
    const uint Ping = 1;
    const uint Pong = 2;

    /// <summary>Clients never send longer frames.</summary>
    const uint MaxFrameLength = 256 * 1024;

    /// <summary>Longer messages aren't sent, because clients disconnect when they receive one.</summary>
    const int MaxMessageLength = 1_000_000;

    /// <summary>A client that is this far behind no longer reads, and is disconnected.</summary>
    internal const int MaxWaitingFrames = 100_000;

    readonly NetworkStream stream = new(socket, ownsSocket: true);
    readonly Channel<byte[]> outgoing = Channel.CreateUnbounded<byte[]>();
    readonly Lock sending = new();
    byte[]? key;
    Sequence? received;
    Sequence? sent;
    int writtenFrames;

    /// <summary>How many pings the client has responded to.</summary>
    public int Pongs { get; private set; }

    /// <summary>Handles what the client sends until the connection ends.</summary>
    internal async Task Run()
    {
        var writing = Write();
        try
        {
            var header = new byte[sizeof(uint)];
            while (true)
            {
                // The highest two bits are the kind of the frame, the lowest 24 are the length of its body.
                await Read(header);
                uint word = BinaryPrimitives.ReadUInt32LittleEndian(header);
                uint length = word & 0xFFFFFF;
                if (length > MaxFrameLength)
                    throw new InvalidDataException($"A frame has {length} bytes.");
                var body = new byte[length];
                await Read(body);
                Handle(word >> 30, body);
            }
        }
        catch (Exception e) when (e is IOException or ObjectDisposedException)
        {
            // The connection has ended.
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"A client is disconnected: {e.Message}");
        }
        Drop();
        await writing;
    }

    /// <summary>Can be called from any thread.</summary>
    public void Send(ServerMessageID id, IMessage message)
    {
        for (int i = 0; i < faults.Flood; i++)
        {
            lock (sending)
            {
                if (sent == null)
                    throw new InvalidOperationException("The keys haven't been exchanged yet.");
                var body = message.ToByteString();
                if (body.Length > MaxMessageLength)
                {
                    Console.Error.WriteLine($"{id} isn't sent, because it has {body.Length} bytes.");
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

    public void SendPing() => SendFrame(Ping, []);

    /// <summary>Sends a last message and ends the connection.</summary>
    public void Dismiss(ServerMessageID id, IMessage message)
    {
        Send(id, message);
        outgoing.Writer.TryComplete();
    }

    /// <summary>Ends the connection at once, without sending what is left.</summary>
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
            await reading.WaitAsync(timeout);
        }
        catch (TimeoutException)
        {
            if (!faults.Silent)
                SendPing();
            await reading.WaitAsync(timeout);
        }
    }

    void Handle(uint kind, byte[] body)
    {
        if (faults.Silent)
            return;
        if (kind == Ping && !faults.Deaf)
            SendFrame(Pong, []);
        else if (kind == Pong)
            Pongs++;
        else if (kind == Message)
            Handle(MsgHead.Parser.ParseFrom(body));
    }

    void Handle(MsgHead message)
    {
        if (message.Id == (uint)ClientMessageID.ClientExchangeKeyRequest)
        {
            ExchangeKeys(Client_ExchangeKeyRequest.Parser.ParseFrom(message.Data));
            return;
        }
        int expected = received?.Next() ?? throw new InvalidDataException($"Message {message.Id} came before the key exchange.");
        if (message.Seed != expected)
            throw new InvalidDataException($"Message {message.Id} has the sequence number {message.Seed} instead of {expected}.");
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

    void Send(MsgHead message) => SendFrame(Message, message.ToByteArray());

    void SendFrame(uint kind, ReadOnlySpan<byte> body)
    {
        var frame = new byte[sizeof(uint) + body.Length];
        BinaryPrimitives.WriteUInt32LittleEndian(frame, kind << 30 | (uint)body.Length);
        body.CopyTo(frame.AsSpan(sizeof(uint)));
        outgoing.Writer.TryWrite(frame);
        if (outgoing.Reader.Count > MaxWaitingFrames)
            Drop();
    }

    async Task Write()
    {
        int bytesLeft = faults.Cut ?? int.MaxValue;
        try
        {
            await foreach (var frame in outgoing.Reader.ReadAllAsync())
            {
                if (faults.Corrupt is int every && ++writtenFrames % every == 0)
                    frame[^1] ^= 0x55;
                for (int at = 0; at < frame.Length && bytesLeft > 0;)
                {
                    if (faults.Delay > 0)
                        await Task.Delay(faults.Delay);
                    int piece = Math.Min(Math.Min(frame.Length - at, faults.Split ?? int.MaxValue), bytesLeft);
                    await stream.WriteAsync(frame.AsMemory(at, piece));
                    at += piece;
                    bytesLeft -= faults.Cut == null ? 0 : piece;
                }
                if (bytesLeft == 0)
                    Drop();
            }

            // Closing the socket now could discard the last message. The client closes it after reading, or the timeout does.
            socket.Shutdown(SocketShutdown.Send);
            _ = Task.Delay(timeout).ContinueWith(_ => Drop(), TaskScheduler.Default);
        }
        catch (Exception e) when (e is IOException or SocketException or ObjectDisposedException)
        {
            Drop();
        }
    }
}

using System.Buffers.Binary;
using System.Net.Sockets;
using System.Threading.Channels;
using chat.base_define;
using Google.Protobuf;

namespace Servers;

/// <summary>
/// A client's connection to the chat. Each frame has the length of what follows, and then, under a mask, a message's number and
/// its body.
/// </summary>
/// <param name="id">Later connections have higher ones.</param>
sealed class ChatPeer(Socket socket, int id, Action<ChatPeer, CmdClientProtoId, byte[]> handle)
{
    const int NumberLength = 2;

    /// <summary>Clients give a sign of life far more often.</summary>
    public static readonly TimeSpan ClientTimeout = TimeSpan.FromMinutes(2);

    /// <summary>So many bytes may wait for a client that doesn't read.</summary>
    public const int MaxQueuedBytes = 4 * 1024 * 1024;

    /// <summary>All clients have the same.</summary>
    static readonly byte[] key = [.. Enumerable.Range(1, 53).Select(place => (byte)place)];

    readonly NetworkStream stream = new(socket, ownsSocket: true);
    readonly Channel<byte[]> outgoing = Channel.CreateUnbounded<byte[]>();
    int waiting;

    public int Id => id;

    /// <summary>Empty until the client has logged in.</summary>
    public string User { get; set; } = "";

    /// <summary>Since when the client hears what is said.</summary>
    public DateTimeOffset Since { get; set; }

    /// <summary>Whether a message is short enough to be sent.</summary>
    public static bool Fits(int bodyLength) => bodyLength <= ushort.MaxValue - NumberLength;

    public async Task Run()
    {
        var writing = Write();
        try
        {
            var length = new byte[sizeof(ushort)];
            var limiter = new RateLimiter();
            while (true)
            {
                await Read(length);
                var frame = new byte[BinaryPrimitives.ReadUInt16LittleEndian(length)];
                await Read(frame);
                Mask(frame);
                handle(this, (CmdClientProtoId)BinaryPrimitives.ReadInt16LittleEndian(frame), frame[NumberLength..]);
                await limiter.Throttle();
            }
        }
        catch (Exception e) when (e is IOException or ObjectDisposedException or OperationCanceledException)
        {
            // That is how connections end.
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"Somebody is thrown out of the chat: {e.Message}");
        }
        Drop();
        await writing;
    }

    public void Send(CmdClientProtoId id, IMessage message)
    {
        byte[] body = message.ToByteArray();
        var frame = new byte[sizeof(ushort) + NumberLength + body.Length];
        BinaryPrimitives.WriteUInt16LittleEndian(frame, checked((ushort)(NumberLength + body.Length)));
        BinaryPrimitives.WriteInt16LittleEndian(frame.AsSpan(sizeof(ushort)), (short)id);
        body.CopyTo(frame, sizeof(ushort) + NumberLength);
        Mask(frame.AsSpan(sizeof(ushort)));
        if (Interlocked.Add(ref waiting, frame.Length) <= MaxQueuedBytes)
            outgoing.Writer.TryWrite(frame);
        else
            Drop();
    }

    /// <summary>Ends the connection when the client has heard everything.</summary>
    public void Dismiss() => outgoing.Writer.TryComplete();

    public void Drop()
    {
        outgoing.Writer.TryComplete();
        stream.Dispose();
    }

    static void Mask(Span<byte> bytes)
    {
        for (int place = 0; place < bytes.Length; place++)
            bytes[place] ^= (byte)(key[place % key.Length] + bytes.Length);
    }

    async Task Read(byte[] bytes)
    {
        using var end = new CancellationTokenSource(ClientTimeout);
        await stream.ReadExactlyAsync(bytes, end.Token);
    }

    async Task Write()
    {
        try
        {
            await foreach (byte[] frame in outgoing.Reader.ReadAllAsync())
            {
                await stream.WriteAsync(frame);
                Interlocked.Add(ref waiting, -frame.Length);
            }
            socket.Shutdown(SocketShutdown.Send);
        }
        catch (Exception e) when (e is IOException or SocketException or ObjectDisposedException)
        {
            Drop();
        }
    }
}

using System.Buffers.Binary;
using System.Net.Sockets;
using System.Threading.Channels;
using chat.base_define;
using Google.Protobuf;

namespace Servers;

/// <summary>
/// A client's connection to the chat. A frame consists of a length and that many masked bytes: a message id and the message's body.
/// </summary>
/// <param name="id">Later connections have higher ids.</param>
sealed class ChatPeer(Socket socket, int id, Action<ChatPeer, CmdClientProtoId, byte[]> handle)
{
    const int MessageIdLength = 2;

    /// <summary>Clients send heartbeats far more often.</summary>
    public static readonly TimeSpan ClientTimeout = TimeSpan.FromMinutes(2);

    /// <summary>Built into all clients.</summary>
    static readonly byte[] key = [.. Enumerable.Range(1, 53).Select(number => (byte)number)];

    readonly NetworkStream stream = new(socket, ownsSocket: true);
    readonly Channel<byte[]> outgoing = Channel.CreateUnbounded<byte[]>();

    public int Id => id;

    /// <summary>Empty until the client has logged in.</summary>
    public string User { get; set; } = "";

    /// <summary>When the client has logged in, in milliseconds since 1970.</summary>
    public ulong LoginTime { get; set; }

    /// <summary>Whether a message is short enough for a frame.</summary>
    public static bool Fits(int bodyLength) => bodyLength <= ushort.MaxValue - MessageIdLength;

    public async Task Run()
    {
        var writing = Write();
        try
        {
            var length = new byte[sizeof(ushort)];
            while (true)
            {
                await Read(length);
                var frame = new byte[BinaryPrimitives.ReadUInt16LittleEndian(length)];
                await Read(frame);
                Mask(frame);
                handle(this, (CmdClientProtoId)BinaryPrimitives.ReadInt16LittleEndian(frame), frame[MessageIdLength..]);
            }
        }
        catch (Exception e) when (e is IOException or ObjectDisposedException or OperationCanceledException)
        {
            // The connection was closed.
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"A chat connection is closed: {e.Message}");
        }
        Drop();
        await writing;
    }

    public void Send(CmdClientProtoId id, IMessage message)
    {
        byte[] body = message.ToByteArray();
        var frame = new byte[sizeof(ushort) + MessageIdLength + body.Length];
        BinaryPrimitives.WriteUInt16LittleEndian(frame, checked((ushort)(MessageIdLength + body.Length)));
        BinaryPrimitives.WriteInt16LittleEndian(frame.AsSpan(sizeof(ushort)), (short)id);
        body.CopyTo(frame, sizeof(ushort) + MessageIdLength);
        Mask(frame.AsSpan(sizeof(ushort)));
        outgoing.Writer.TryWrite(frame);
        if (outgoing.Reader.Count > Peer.MaxWaitingFrames)
            Drop();
    }

    /// <summary>Closes the connection when everything is sent.</summary>
    public void Dismiss() => outgoing.Writer.TryComplete();

    public void Drop()
    {
        outgoing.Writer.TryComplete();
        stream.Dispose();
    }

    static void Mask(Span<byte> bytes)
    {
        for (int i = 0; i < bytes.Length; i++)
            bytes[i] ^= (byte)(key[i % key.Length] + bytes.Length);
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
                await stream.WriteAsync(frame);
            socket.Shutdown(SocketShutdown.Send);
        }
        catch (Exception e) when (e is IOException or SocketException or ObjectDisposedException)
        {
            Drop();
        }
    }
}

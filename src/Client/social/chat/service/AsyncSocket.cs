using System.Net;
using System.Net.Sockets;
using System.Threading.Channels;
using Engine;
using Google.Protobuf;

namespace Game;

/// <summary>A single connection to the chat service.</summary>
[NotReplaceable]
sealed class AsyncSocket : IDisposable
{
    const int MaxWaitingBytes = 128 * 1024;

    static readonly TimeSpan connectTimeout = TimeSpan.FromSeconds(5);

    readonly Socket socket = new(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
    readonly Channel<byte[]> frames = Channel.CreateUnbounded<byte[]>();
    int waitingBytes;

    /// <exception cref="Exception">The connection fails.</exception>
    public async Task Connect(string ip, int port, CancellationToken end)
    {
        using var timeout = CancellationTokenSource.CreateLinkedTokenSource(end);
        timeout.CancelAfter(connectTimeout);
        await socket.ConnectAsync(IPAddress.Parse(ip), port, timeout.Token);
        TcpLink.DetectLostConnection(socket); // Pings can't detect a lost connection, because the service doesn't respond to them.
    }

    /// <summary>Can be called from any thread.</summary>
    /// <returns>False if too much is waiting to be sent.</returns>
    public bool Send(byte[] frame)
    {
        if (Interlocked.Add(ref waitingBytes, frame.Length) <= MaxWaitingBytes)
            return frames.Writer.TryWrite(frame);
        Interlocked.Add(ref waitingBytes, -frame.Length);
        return false;
    }

    /// <summary>Sends and receives until the connection ends.</summary>
    /// <param name="onMessage">Receives each message, on any thread. An exception ends the connection.</param>
    public async Task Run(Action<IMessage> onMessage, CancellationToken end)
    {
        using var lost = CancellationTokenSource.CreateLinkedTokenSource(end);
        await Task.WhenAll(RunLoop(SendFrames(lost.Token), lost), RunLoop(ReceiveFrames(onMessage, lost.Token), lost));
    }

    public void Dispose() => socket.Dispose();

    /// <summary>Whichever loop ends first ends the other.</summary>
    static async Task RunLoop(Task loop, CancellationTokenSource lost)
    {
        try
        {
            await loop;
        }
        catch (OperationCanceledException)
        {
            // The other loop has logged the reason.
        }
        catch (Exception e)
        {
            Log.Info($"The connection to the chat service is lost: {e.Message}");
        }
        await lost.CancelAsync();
    }

    async Task SendFrames(CancellationToken end)
    {
        await foreach (byte[] frame in frames.Reader.ReadAllAsync(end))
        {
            for (int sent = 0; sent < frame.Length;)
                sent += await socket.SendAsync(frame.AsMemory(sent), end);
            Interlocked.Add(ref waitingBytes, -frame.Length);
        }
    }

    async Task ReceiveFrames(Action<IMessage> onMessage, CancellationToken end)
    {
        var received = new byte[NetStream.MaxFrameLength];
        int length = 0;
        while (true)
        {
            int count = await socket.ReceiveAsync(received.AsMemory(length), end);
            if (count == 0)
                throw new EndOfStreamException("the service has closed it");
            length += count;
            int done = NetStream.Read(received.AsSpan(0, length), onMessage);
            received.AsSpan(done, length - done).CopyTo(received);
            length -= done;
        }
    }
}

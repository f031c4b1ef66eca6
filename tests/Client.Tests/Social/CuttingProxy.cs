using System.Net;
using System.Net.Sockets;
using Servers;

namespace Game.Tests;

/// <summary>A proxy for the chat service. It cuts connections after a random number of bytes, even within a message.</summary>
sealed class CuttingProxy : JsonServer
{
    /// <summary>The maximum number of bytes that a connection carries before it is cut.</summary>
    const int MaxBytes = 12_000;

    readonly TcpListener listener = new(IPAddress.Loopback, 0);
    readonly Random random = new(7);
    readonly int port;
    readonly List<TcpClient> open = [];
    int accepted;

    /// <summary>Connections up to this number drop everything.</summary>
    int silenced;

    /// <param name="port">The port of the service.</param>
    /// <param name="cuts">How many connections are cut. Later connections stay open.</param>
    public CuttingProxy(int port, int cuts)
    {
        (this.port, CutsLeft) = (port, cuts);
        listener.Start();
        OnGet("/proxy", () => new
        {
            data = new[] { new { ip = "127.0.0.1", port = ((IPEndPoint)listener.LocalEndpoint).Port, pri = 1 } },
        });
        Start();
        _ = Accept();
    }

    public int CutsLeft { get; private set; }

    /// <summary>The number of connections since the start.</summary>
    public int Accepted => accepted;

    /// <summary>Drops everything on the open connections from now on, without closing them.</summary>
    public void GoSilent() => silenced = accepted;

    /// <summary>Sends a frame to all clients, as if it came from the service.</summary>
    public void SendToClients(byte[] frame)
    {
        lock (open)
            open.ForEach(client => client.GetStream().Write(frame));
    }

    /// <summary>Closes all open connections, whatever is in flight.</summary>
    public void CutAll()
    {
        lock (open)
        {
            open.ForEach(static client => client.Dispose());
            open.Clear();
        }
    }

    public override void Dispose()
    {
        base.Dispose();
        listener.Dispose();
        CutAll();
    }

    async Task Accept()
    {
        try
        {
            while (true)
                _ = Forward(await listener.AcceptTcpClientAsync());
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            // The proxy was disposed.
        }
    }

    async Task Forward(TcpClient client)
    {
        int number = ++accepted;
        lock (open)
            open.Add(client);
        int bytesLeft = CutsLeft > 0 ? random.Next(1, MaxBytes) : int.MaxValue;
        CutsLeft = Math.Max(0, CutsLeft - 1);
        using (client)
        using (var service = new TcpClient())
        {
            await service.ConnectAsync(IPAddress.Loopback, port);
            await Task.WhenAny(Carry(client.GetStream(), service.GetStream()), Carry(service.GetStream(), client.GetStream()));
            if (number <= silenced)
                await Task.Delay(Timeout.Infinite);
        }

        async Task Carry(NetworkStream from, NetworkStream to)
        {
            var bytes = new byte[4096];
            try
            {
                int count;
                while ((count = await from.ReadAsync(bytes)) > 0)
                {
                    if (number <= silenced)
                        continue;
                    int before = Interlocked.Add(ref bytesLeft, -count) + count;
                    await to.WriteAsync(bytes.AsMemory(0, Math.Clamp(before, 0, count)));
                    if (before <= count)
                        return;
                }
            }
            catch (Exception e) when (e is IOException or ObjectDisposedException)
            {
                // The client or the service has closed the connection.
            }
        }
    }
}

using System.Net;
using System.Net.Sockets;
using Servers;

namespace Game.Tests;

/// <summary>Leads to a chat service, and cuts each connection after a random number of bytes, in the midst of frames.</summary>
sealed class CutLine : JsonServer
{
    /// <summary>Most bytes of a connection.</summary>
    const int Longest = 12_000;

    readonly TcpListener listener = new(IPAddress.Loopback, 0);
    readonly Random random = new(7);
    readonly int port;
    readonly List<TcpClient> open = [];
    int led;
    int dead;

    /// <param name="port">Of the service.</param>
    /// <param name="cuts">So many connections are cut; the next one stays.</param>
    public CutLine(int port, int cuts)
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

    /// <summary>Nothing comes through any more on the connections that there are, and nobody hears of it.</summary>
    public void Die() => dead = led;

    /// <summary>Ends all connections that there are, whatever is on its way.</summary>
    public void Cut()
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
        Cut();
    }

    async Task Accept()
    {
        try
        {
            while (true)
                _ = Lead(await listener.AcceptTcpClientAsync());
        }
        catch (Exception e) when (e is SocketException or ObjectDisposedException)
        {
            // Disposed.
        }
    }

    async Task Lead(TcpClient client)
    {
        int number = ++led;
        lock (open)
            open.Add(client);
        int left = CutsLeft > 0 ? random.Next(1, Longest) : int.MaxValue;
        CutsLeft = Math.Max(0, CutsLeft - 1);
        using (client)
        using (var service = new TcpClient())
        {
            await service.ConnectAsync(IPAddress.Loopback, port);
            await Task.WhenAny(Carry(client.GetStream(), service.GetStream()), Carry(service.GetStream(), client.GetStream()));
            if (number <= dead)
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
                    if (number <= dead)
                        continue;
                    int before = Interlocked.Add(ref left, -count) + count;
                    await to.WriteAsync(bytes.AsMemory(0, Math.Clamp(before, 0, count)));
                    if (before <= count)
                        return;
                }
            }
            catch (Exception e) when (e is IOException or ObjectDisposedException)
            {
                // Cut on the other side.
            }
        }
    }
}

using System.Net.Sockets;

namespace Servers;

/// <summary>Accepts the connections to a server.</summary>
static class ConnectionListener
{
    /// <summary>The time until the next try when the system can't accept another connection.</summary>
    static readonly TimeSpan pause = TimeSpan.FromMilliseconds(100);

    /// <summary>Runs until the listener is disposed.</summary>
    /// <param name="serve">Called for each connection, without waiting for its end.</param>
    public static async Task Open(TcpListener listener, Func<Socket, Task> serve)
    {
        while (true)
        {
            try
            {
                var socket = await listener.AcceptSocketAsync();
                socket.NoDelay = true;
                _ = serve(socket);
            }
            catch (SocketException e) when (e.SocketErrorCode != SocketError.OperationAborted)
            {
                Console.Error.WriteLine($"A connection can't be accepted: {e.Message}");
                await Task.Delay(pause);
            }
            catch (Exception e) when (e is SocketException or ObjectDisposedException or InvalidOperationException)
            {
                return;
            }
        }
    }
}

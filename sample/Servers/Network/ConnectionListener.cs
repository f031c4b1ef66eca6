using System.Net.Sockets;

namespace Servers;

/// <summary>Lets in all who come to a server.</summary>
static class ConnectionListener
{
    /// <summary>Before the next try when the machine can't take in any more.</summary>
    static readonly TimeSpan pause = TimeSpan.FromMilliseconds(100);

    /// <summary>Stays open until the listener is disposed, also when somebody has gone again before he was let in.</summary>
    /// <param name="serve">Called for one after the other; nobody waits for its end.</param>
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
                Console.Error.WriteLine($"Somebody can't be let in: {e.Message}");
                await Task.Delay(pause);
            }
            catch (Exception e) when (e is SocketException or ObjectDisposedException or InvalidOperationException)
            {
                return;
            }
        }
    }
}

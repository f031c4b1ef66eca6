using System.Net;
using System.Net.Sockets;
using System.Text;

namespace Servers;

/// <summary>Sends sample lines for load tests and closes the connection.</summary>
public sealed class TextServer : IDisposable
{
    /// <summary>The port that the test screens use.</summary>
    public const int UsualPort = 8810;

    const int MaxRequestLength = 1024;

    /// <summary>The answers to known requests. Any other request is sent back unchanged.</summary>
    static readonly Dictionary<string, string> texts = new()
    {
        ["1"] = "Are you there?\nI have found your axe.\nBring some bread, will you?\n",
        ["2"] = "The gate is open.\nWho has seen the hare?\nWe meet at the well.\n",
        ["3"] = "Good evening, everybody!\nTwigs for sale, hardly used.\nHas anybody a torch?\n",
    };

    readonly TcpListener listener;

    /// <param name="port">0 takes any free one.</param>
    public TextServer(int port)
    {
        listener = new TcpListener(IPAddress.Loopback, port);
        listener.Start();
        _ = ConnectionListener.Open(listener, Respond);
    }

    public int Port => ((IPEndPoint)listener.LocalEndpoint).Port;

    public void Dispose() => listener.Dispose();

    static async Task Respond(Socket client)
    {
        await using (var stream = new NetworkStream(client, ownsSocket: true))
        {
            try
            {
                var buffer = new byte[MaxRequestLength];
                string request = Encoding.UTF8.GetString(buffer, 0, await stream.ReadAsync(buffer));
                await stream.WriteAsync(Encoding.UTF8.GetBytes(texts.GetValueOrDefault(request, request)));
            }
            catch (IOException e)
            {
                Console.Error.WriteLine($"A test text wasn't sent: {e.Message}");
            }
        }
    }
}

/*
 * Answers one connection after another on a free local port: the root address gets a PNG of 2 x 1
 * pixels, another path gets a 404.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Engine.Graphics;

namespace Game.Tests;

/// <summary>A web server that returns a small image and counts the requests.</summary>
sealed class PictureServer : IDisposable
{
    /// <summary>
    /// Port 0 lets the system choose, so the real port is known only after Start.
    /// </summary>
    readonly TcpListener listener = new(IPAddress.Loopback, 0);

    public PictureServer()
    {
        listener.Start();
        Address = $"http://127.0.0.1:{((IPEndPoint)listener.LocalEndpoint).Port}/";
        _ = Serve();
    }

    public string Address { get; }

    public int RequestCount { get; private set; }

    /// <summary>
    /// Stopping the listener makes the pending accept throw, which ends the loop in Serve.
    /// </summary>
    public void Dispose() => listener.Stop();

    async Task Serve()
    {
        byte[] picture = new Picture(2, 1, new byte[8]).ToPng();
        while (true)
        {
            using var client = await listener.AcceptTcpClientAsync();
            using var stream = client.GetStream();
            byte[] request = new byte[4096];
            int length = await stream.ReadAsync(request);
            // The space after the slash matters: "GET /missing" must not match.
            bool known = Encoding.ASCII.GetString(request, 0, length).StartsWith("GET / ");
            byte[] body = known ? picture : [];
            string head = $"HTTP/1.1 {(known ? "200 OK" : "404 Not Found")}\r\nConnection: close\r\n";
            // Counts before answering, so a client that has its answer finds itself counted.
            RequestCount++;
            await stream.WriteAsync(Encoding.ASCII.GetBytes($"{head}Content-Length: {body.Length}\r\n\r\n"));
            await stream.WriteAsync(body);
        }
    }
}

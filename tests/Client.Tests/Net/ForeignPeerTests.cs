/*
 * Plays clients that send too much, too little or nothing, and checks that the sample servers drop
 * them, answer with the right status or keep serving others. Most tests use plain sockets from
 * Connect, because a regular client wouldn't send such bytes. AwaitPeers and AssertClosed look at
 * the two ends of a connection: the server's list of peers and what the client reads.
 */
using System.Net;
using System.Net.NetworkInformation;
using System.Net.Sockets;
using System.Text;
using Servers;

namespace Game.Tests;

/// <summary>How the sample servers handle clients that don't follow the rules.</summary>
public sealed class ForeignPeerTests
{
    [Fact]
    public void SilentOrInvalidClient_IsDisconnected()
    {
        using var server = new EchoServer();
        using (var large = Connect(server.Port))
        {
            // The lowest byte comes first, so this is 0x100001, or 1,048,577.
            large.Send([1, 0, 0x10, 0]); // announces a message of more than 1 MB
            AssertClosed(large);
        }
        AwaitPeers(server, 0);

        // The timeout is shortened only now, so that the first client was disconnected for its
        // header and not for its silence.
        server.ClientTimeout = TimeSpan.FromMilliseconds(50);
        using var silent = Connect(server.Port);
        AssertClosed(silent);
    }

    [Fact]
    public void ClientThatNoLongerReads_IsDisconnected()
    {
        // The timeout is longer than the test's patience, so it can't be what ends the connection.
        // The pings that pile up because the client never reads have to do that.
        using var server = new EchoServer { ClientTimeout = Headless.Patience * 2 };
        using var sleeping = Connect(server.Port);
        AwaitPeers(server, 1);
        var peer = server.Peers[0];
        for (int i = 0; i < 200_000; i++)
            peer.SendPing();
        AwaitPeers(server, 0);
    }

    [Fact]
    public void UnfinishedRequests_DoNotBlockOthers()
    {
        string folder = Directory.CreateTempSubdirectory("accounts-").FullName;
        using var service = new LoginService(new AccountStore(new Database(folder)), []);
        service.Start();
        var unfinished = new List<Socket>();
        // Each request announces 100 bytes but sends only the first, so the service keeps waiting
        // for the rest of 500 bodies while the complete request below needs its answer.
        for (int i = 0; i < 500; i++)
        {
            var client = Connect(new Uri(service.Url).Port);
            unfinished.Add(client);

            // Every second request names a wrong host, which the service would reject.
            client.Send(i % 2 == 0
                ? "POST /login/Login HTTP/1.1\r\nHost: 127.0.0.1\r\nContent-Length: 100\r\n\r\n{"u8
                : "POST /login/Login HTTP/1.1\r\nHost: elsewhere\r\nContent-Length: 100\r\n\r\n{"u8);
        }
        using var web = new HttpClient { Timeout = Headless.Patience };
        var request = new HttpRequestMessage(HttpMethod.Post, service.Url + "/login/GameList") { Content = new StringContent("{}") };
        Assert.Equal(HttpStatusCode.OK, web.Send(request, TestContext.Current.CancellationToken).StatusCode);
        unfinished.ForEach(client => client.Dispose());
        Directory.Delete(folder, recursive: true);
    }

    [Theory]
    [InlineData("GET /files/%00", "", "400")]
    [InlineData("GET /files/a.txt", "Range: bytes=-1-\r\n", "200")]
    [InlineData("GET /files/a.txt", "Range: bytes=2-\r\n", "206")]
    [InlineData("GET /files/../secret", "", "404")]
    [InlineData("GET /files/..%2fsecret", "", "404")]
    [InlineData("GET http://elsewhere/", "", "400")]
    [InlineData("GET /files/a.txt", "Host: localhost:28080\r\n", "200")]
    [InlineData("GET /files/a.txt", "Host: elsewhere\r\n", "400")]
    public void EachRequest_GetsItsStatus(string request, string header, string status)
    {
        var folder = Directory.CreateTempSubdirectory("files-");
        string content = folder.CreateSubdirectory("content").FullName;
        // This file exists next to the served folder, so a 404 shows that the path didn't lead out
        // of it, not that the file is missing.
        File.WriteAllText(Path.Combine(folder.FullName, "secret"), "");
        File.WriteAllText(Path.Combine(content, "a.txt"), "abc");
        using var service = new UpdateService(content);
        service.Start();
        // HttpClient would resolve ".." before sending, so the request line is written by hand.
        using var client = Connect(new Uri(service.Url).Port);
        client.Send(Encoding.ASCII.GetBytes($"{request} HTTP/1.1\r\nHost: 127.0.0.1\r\n{header}\r\n"));
        // "HTTP/1.1 " has 9 characters, and the status has 3.
        var response = new byte[12];
        Assert.Equal(response.Length, client.Receive(response));
        Assert.Equal("HTTP/1.1 " + status, Encoding.ASCII.GetString(response));
        folder.Delete(recursive: true);
    }

    static Socket Connect(int port)
    {
        var client = new Socket(SocketType.Stream, ProtocolType.Tcp) { ReceiveTimeout = (int)Headless.Patience.TotalMilliseconds };
        client.Connect(IPAddress.Loopback, port);
        return client;
    }

    /// <summary>Reads until the server closes the connection.</summary>
    static void AssertClosed(Socket client)
    {
        try
        {
            // Receive returns 0 once the server has closed the connection in the regular way.
            while (client.Receive(new byte[1024]) > 0)
            {
            }
        }
        catch (SocketException e)
        {
            // A reset also counts as closed. If the receive timeout expires instead, the code is a
            // different one and the test fails.
            Assert.Equal(SocketError.ConnectionReset, e.SocketErrorCode);
        }
    }

    static void AwaitPeers(MessageServer server, int count) =>
        Headless.AwaitOthers(() => server.Peers.Count == count, () => $"{server.Peers.Count}");
}

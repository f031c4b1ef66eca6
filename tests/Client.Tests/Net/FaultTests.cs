/*
 * Connects the client to an EchoServer, or to a RawServer that sends handwritten bytes, and
 * disturbs the connection, the frames or their timing. Each test runs in FreshClient.Run and
 * advances the client through Headless, whose events and errors show what the client noticed. The
 * numbers in Received are the timestamps of the handled messages, so they also prove order and
 * completeness. Each Assert.Single on the errors counts only those since the previous check.
 */
using Google.Protobuf;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>Whatever goes wrong in a connection, the client logs it once, and later connections work.</summary>
public sealed class FaultTests
{
    [Fact]
    public void ThousandLostConnections_LeakNoMemory() => FreshClient.Run(static () =>
    {
        using var server = new EchoServer();
        var manager = Headless.Start();
        // The fixed seed repeats the same cuts and splits in every run.
        var random = new Random(1);
        var memory = new List<long>();
        for (int i = 0; i <= 1000; i++)
        {
            // The upper bounds are exclusive, so Cut is 1 to 99 and Split 1 to 49. They are set
            // before the client connects, so that they apply to the new connection.
            server.Faults = new Faults { Cut = random.Next(1, 100), Split = random.Next(1, 50) };
            Headless.Events.Clear();
            Headless.Open(manager, server);
            int requests = 0;
            Headless.Until(() =>
                RequestTime(manager, ref requests) && Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Fail));
            Assert.Contains("is lost", Assert.Single(Headless.Errors));
            // Measures at 0, 200, 400, 600, 800 and 1000, which gives six values and five
            // differences.
            if (i % 200 == 0)
                memory.Add(GC.GetTotalMemory(forceFullCollection: true));
        }

        // A leak would increase the memory in every interval. Spare buffers and other threads increase it in one or two of them at most.
        long[] growth = [.. memory.Zip(memory.Skip(1), (before, after) => after - before).Order()];
        // Of five sorted differences, index 2 is the median, so the test fails only if at least
        // three intervals grow by more than 600,000 bytes, or 3,000 for each connection. Shrinking
        // is allowed.
        Assert.InRange(growth[growth.Length / 2], long.MinValue, 600_000);

        // After all the lost connections, one without faults has to work as usual.
        server.Faults = new Faults();
        var protocol = Headless.Open(manager, server);
        int last = 0;
        Headless.Until(() => RequestTime(manager, ref last) && protocol.Received.Count >= 3);
    });

    [Fact]
    public void ConnectionWithoutAResponse_Fails() => FreshClient.Run(static () =>
    {
        using var server = new EchoServer { Faults = Faults.Parse("silent") };
        var manager = Headless.Start();
        Headless.Open(manager, server);
        Headless.Until(() => manager.IsGameServerConnected);

        // The client waits for 30 seconds, and raises the event one frame later.
        Headless.Frame(29);
        Headless.Frame();
        // After 29 seconds and another frame, the limit isn't reached. The next two seconds make
        // 31, and the frame after them raises the event.
        Assert.DoesNotContain(GameMessage.ConnectMsg_Connect_Fail, Headless.Events);
        Headless.Frame(2);
        Headless.Frame();
        Assert.Contains(GameMessage.ConnectMsg_Connect_Fail, Headless.Events);
        Assert.Contains("doesn't respond", Assert.Single(Headless.Errors));
    });

    [Fact]
    public void InvalidMessage_IsSkipped() => FreshClient.Run(static () =>
    {
        using var server = new RawServer();
        // The header announces three bytes. Each 0xFF says that another byte of the same number
        // follows, so the envelope ends within its first tag. The valid frame behind it arrives
        // only if the client skips exactly these bytes.
        byte[] noEnvelope = [3, 0, 0, 0, 0xFF, 0xFF, 0xFF];
        server.Send([.. noEnvelope, .. RawServer.Frame(1)]);
        Headless.Until(() => server.Protocol.Received.Count == 1);
        Assert.Contains("aren't a message", Assert.Single(Headless.Errors));

        // This is the tag of field 1 without its value. The envelope is intact here, so the error
        // arises only when the message itself is parsed.
        byte[] fieldWithoutValue = [0x08];
        server.Send([.. RawServer.Frame((uint)ServerMessageID.ServerTimeDelay, fieldWithoutValue), .. RawServer.Frame(2)]);
        Headless.Until(() => server.Protocol.Received.Count == 2);
        Assert.Contains("DealProtocol", Assert.Single(Headless.Errors));

        const uint unknownId = 9999;
        server.Send([.. RawServer.Frame(unknownId, []), .. RawServer.Frame(3)]);
        Headless.Until(() => server.Protocol.Received.Count == 3);
        // The line says that no protocol was found for this id.
        Assert.Equal("没有找到对应的协议ID:9999", Assert.Single(Headless.Errors));

        // From now on, the client expects encrypted messages, but there is no key.
        NetCryptMgr.Instance.GetConnectMsg(server.Connect.ConnectName).SetCrypt(true);
        server.Send(RawServer.Frame(4));
        Headless.Frame();
        Assert.Contains("before there is a key", Assert.Single(Headless.Errors));
        // The fourth message is dropped, but the connection survives: no invalid message has
        // raised a connection error.
        Assert.Equal([1, 2, 3], server.Protocol.Received);
        Assert.Equal(0, server.Errors);
    });

    /// <summary>The header announces a frame that is one byte too long.</summary>
    [Fact]
    public void TooLongFrame_EndsTheConnection() =>
        FreshClient.Run(static () => AssertEndsTheConnection([0xFD, 0xFF, 0x0F, 0], "协议极限"));

    /// <summary>The header announces a "magic" number, which should be 0 but is 1.</summary>
    [Fact]
    public void WrongMagicWord_EndsTheConnection() =>
        FreshClient.Run(static () => AssertEndsTheConnection([0, 0, 0, 0x20, 1, 0, 0, 0], "Wrong Magic:1"));

    [Fact]
    public void LongestFrame_Arrives() => FreshClient.Run(static () =>
    {
        // The limit includes the four bytes of the header. The frame in
        // TooLongFrame_EndsTheConnection announces 0x0FFFFD, or 1,048,573 bytes, and with the
        // header that makes 1,048,577, one more than this.
        const int MaxLength = 0x100000;
        using var server = new RawServer();
        byte[] longest = RawServer.Frame((uint)ServerMessageID.ServerTimeDelay, Filled(7, MaxLength - 32));
        // The 32 bytes left out above make room for the header, the envelope and the tags. This
        // checks that the frame still ends within 8 bytes of the limit, or the test would prove
        // little.
        Assert.InRange(longest.Length, MaxLength - 8, MaxLength);
        for (int i = 1; i <= 3; i++)
        {
            server.Send(longest);
            Headless.Until(() => server.Protocol.Received.Count == i);
        }
        Assert.Equal([7, 7, 7], server.Protocol.Received);
        Assert.All(Headless.Errors, line => Assert.StartsWith("协议超出限定字节", line)); // "This message is longer than usual"
    });

    [Fact]
    public void MessagesDuringAPause_AreHandledAfterwards() => FreshClient.Run(static () =>
    {
        const int Count = 10_000;
        using var server = new RawServer();
        server.Connect.CanBDealNetMsg = false;
        byte[] messages = [.. Enumerable.Range(0, Count).SelectMany(
            i => RawServer.Frame((uint)ServerMessageID.ServerTimeDelay, Filled(i, 200)))];
        // More than 2 MB are sent while the client handles nothing, so Send blocks once the
        // buffers are full. On the test's own thread, it would never get to the end of the pause.
        var sending = Task.Run(() => server.Socket.Send(messages));
        Headless.Until(() => server.Connect.IsFull);
        Assert.Empty(server.Protocol.Received);

        server.Connect.CanBDealNetMsg = true;
        Headless.Until(() => server.Protocol.Received.Count == Count);
        Assert.Equal(Enumerable.Range(0, Count).Select(i => (long)i), server.Protocol.Received);
        Assert.Equal(messages.Length, sending.Result);
        Assert.Empty(Headless.Errors);
    });

    /// <summary>Otherwise, a player who is kicked or moved while a room is loading would reconnect instead.</summary>
    [Fact]
    public void MessagesBeforeTheEndOfAConnection_AreHandledFirst() => FreshClient.Run(static () =>
    {
        using var server = new RawServer();
        server.Connect.CanBDealNetMsg = false;
        server.Send(RawServer.Frame(1));
        server.Socket.Dispose();
        Headless.AwaitOthers(() => !server.Connect.Connected, static () => "still connected");
        // The connection is already closed, but its end must not be reported while message 1 is
        // still waiting.
        for (int frame = 0; frame < 100; frame++)
            Headless.Frame();
        Assert.Equal(0, server.Errors);
        server.Connect.CanBDealNetMsg = true;
        Headless.Until(() => server.Errors == 1);
        Assert.Equal([1], server.Protocol.Received);
    });

    [Fact]
    public void MessagesAndPongs_StayWholeAtTheEndOfTheRingBuffer() => FreshClient.Run(static () =>
    {
        const int Count = 5000;
        using var server = new EchoServer();
        var manager = Headless.Start();
        var protocol = Headless.Open(manager, server);
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Success));
        var peer = Assert.Single(server.Peers);
        // The pongs that answer these pings share the send buffer with the requests below, so both
        // kinds meet at its end in changing order.
        var pinging = Task.Run(() =>
        {
            for (int i = 0; i < Count; i++)
                peer.SendPing();
        });
        for (int i = 0; i < Count; i++)
        {
            // Lengths run from 0 to 998 and start again, so that messages cross the end of the
            // buffer at different places. Filled encodes a server message, which works as a
            // request only while both types keep the timestamp in the same field.
            byte[] message = Filled(i, length: i % 999);

            // At most 100 messages wait for their response. Together with all pongs, they fit into the send buffer.
            Headless.Until(() => protocol.Received.Count + 100 > i);
            Assert.True(GNetUtil.SendNetMessage((uint)ClientMessageID.ClientTimeDelay, message, GGameTcpConnect.Name));
        }
        Headless.Until(() => protocol.Received.Count == Count && peer.Pongs == Count);
        Assert.Equal(Enumerable.Range(0, Count).Select(i => (long)i), protocol.Received);
        Assert.Empty(Headless.Errors);
    });

    [Fact]
    public void MessagesThatCannotBeSent_UseNoSequenceNumbers() => FreshClient.Run(static () =>
    {
        using var server = new EchoServer();
        var manager = Headless.Start();
        var protocol = Headless.Open(manager, server);
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Success));
        // The message is too large to be sent, which has to give false and an error instead of an
        // exception.
        Assert.False(GNetUtil.SendNetMessage((uint)ClientMessageID.ClientTimeDelay, new byte[300_000], GGameTcpConnect.Name));
        Assert.False(manager.SendNetMessage(new Client_Ping())); // Only the lobby knows this message.
        Assert.Equal(2, Headless.Errors.Length);
        Assert.True(manager.SendNetMessage(new Client_Time_Delay { Timestamp = 1 }));
        // The response shows that the server accepts the next message after the two that failed.
        Headless.Until(() => protocol.Received.Count == 1);
    });

    /// <summary>
    /// A valid frame precedes the bytes in the same Send. It has to be handled before the
    /// connection ends with a single error that contains the reason.
    /// </summary>
    static void AssertEndsTheConnection(byte[] bytes, string reason)
    {
        using var server = new RawServer();
        server.Socket.Send([.. RawServer.Frame(1), .. bytes]);
        Headless.Until(() => server.Errors == 1);
        Assert.Equal([1], server.Protocol.Received);
        Assert.False(server.Connect.Connected);
        Assert.Contains(reason, Assert.Single(Headless.Errors));
    }

    /// <summary>A time, followed by an unknown field that makes the message longer.</summary>
    static byte[] Filled(long time, int length) =>
        new Server_Time_Delay { Timestamp = time }.ToByteArray().Concat(
            new MsgHead { Data = ByteString.CopyFrom(new byte[length]) }.ToByteArray()).ToArray();

    /// <summary>Sends a limited number of requests as soon as the connection is ready, because a busy machine may respond slowly.</summary>
    /// <returns>Always true, so that conditions can call this.</returns>
    static bool RequestTime(GTCPConnectManager manager, ref int requests)
    {
        const int MaxRequests = 50;
        // A connection counts as connected before its key exists, so the cipher is checked too.
        // The caller starts the count at 0 for each connection.
        if (requests < MaxRequests && manager.IsGameServerConnected
            && NetCryptMgr.Instance.GetConnectMsg(GGameTcpConnect.Name).Cipher != null)
        {
            manager.SendNetMessage(new Client_Time_Delay { Timestamp = 1 });
            requests++;
        }
        return true;
    }
}

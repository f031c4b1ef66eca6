/*
 * Puts raw bytes on the wire through a RawServer and checks what the client makes of them, and
 * which bytes it sends back. A frame starts with a four-byte little-endian word: its low bits give
 * the length of what follows, its highest bits tell messages from ping, pong and close. The tests
 * drive the handling with Headless.Until, Headless.Frame or the connection's Update, and then
 * compare the numbers in Protocol.Received. Protocol.Reaction lets a test act in the middle of
 * handling, and CanBDealNetMsg holds waiting messages back.
 */
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

/// <summary>How received bytes become messages, and how many of them the game handles in a frame.</summary>
public sealed class FrameTests
{
    /// <summary>Announces all four optional words of a header.</summary>
    const uint AllWords = 1u << 29 | 1u << 28 | 1u << 27 | 1u << 24;

    // Frames without a message. The highest bits say what they are.
    static readonly byte[] ping = [0, 0, 0, 0x40];
    static readonly byte[] pong = [0, 0, 0, 0x80];
    /// <summary>
    /// The word is 0xC0000002: besides the two highest bits it holds the length 2, for the bytes 7
    /// and 0 behind it.
    /// </summary>
    static readonly byte[] close = [2, 0, 0, 0xC0, 7, 0];

    /// <summary>Otherwise, the client wouldn't understand existing servers.</summary>
    [Fact]
    public void SessionWithKnownKeys_ConsistsOfKnownBytes() => FreshClient.Run(static () =>
    {
        using var server = new RawServer();
        server.Connect.AddProtocol(new GTovrinProtocolImpl());
        server.Connect.AddProtocol(new GTovrinSharedImpl());
        var node = NetCryptMgr.Instance.GetConnectMsg(server.Connect.ConnectName);
        node.Crypt(needCrypt: true, (int)ClientMessageID.ClientExchangeKeyRequest, (int)ServerMessageID.ServerExchangeKeyResponse);
        // A fixed private key gives the same public key in each run; otherwise the bytes below
        // couldn't be known.
        node.ClientPrivateKey = 0x0102030405;
        string name = server.Connect.ConnectName;

        GNetUtil.SendNetMessage(new Client_ExchangeKeyRequest { PublicKey = node.GeneratePublicKey() }, name);
        // After the length, 13, come field 2 with the body and field 3 with the message's id: F6
        // 03 is 0x76 + 3 * 128 = 502.
        Assert.Equal("0d00000012080a060e6a66b7681318f603", server.Receive());
        server.Send(Convert.FromHexString("13000000120e0a06f6247eb96abe10011801200718f703"));
        // The cipher needs the server's key, so it exists only once the answer is handled. The
        // next request is expected in encrypted form and has to wait for it.
        Headless.Until(() => node.Cipher != null);

        GNetUtil.SendNetMessage(new Client_Enter_Game_Normal_Req { RoleId = 300, Reconnect = 1 }, name);
        Assert.Equal("0f00000012051148fb4dc718292098f7a68103", server.Receive());
        bool received = false;
        GNetManager.Instance.AddNetMsgReceiver(typeof(Server_AuthGameResponse), _ => received = true);
        // Only an id, 501, and field 4 are in this frame. A message without a body must reach its
        // receiver, too.
        server.Send(Convert.FromHexString("0900000018f50320e6fda68103"));
        Headless.Until(() => received);
    });

    [Fact]
    public void ServerWithoutEncryption_NeedsNoKey() => FreshClient.Run(static () =>
    {
        using var server = new RawServer();
        server.Connect.AddProtocol(new GTovrinProtocolImpl());
        server.Connect.AddProtocol(new GTovrinSharedImpl());
        // Unlike the answer in the test above, this one has no fields 1 and 2 in its body, so it
        // brings no key. The connection must become ready all the same.
        server.Send(Convert.FromHexString("0900000012041801200718f703"));
        Headless.Until(() => NetCryptMgr.Instance.GetConnectMsg(server.Connect.ConnectName).IsReady);

        var request = new Client_Enter_Game_Normal_Req { RoleId = 300 };
        Assert.True(GNetUtil.SendNetMessage(request, server.Connect.ConnectName));
        // Finding the plain body inside the frame shows that it was sent unencrypted.
        Assert.Contains(Convert.ToHexStringLower(request.ToByteArray()), server.Receive());
    });

    [Fact]
    public void StreamSplitAnywhere_IsUnderstood() => FreshClient.Run(static () =>
    {
        using var server = new RawServer();
        byte[] stream =
        [
            .. RawServer.Frame(1), .. ping, .. RawServer.Frame(2, AllWords), .. pong, .. close, .. RawServer.Frame(-3),
            .. ping, .. RawServer.Frame(4, 1u << 28),
        ];
        // Both parts have at least one byte, so the cut also falls inside length words, optional
        // words and bodies.
        for (int split = 1; split < stream.Length; split++)
        {
            server.Protocol.Received.Clear();
            server.Send(stream[..split]);
            server.Send(stream[split..]);
            // Received is cleared in each round, but Pongs isn't. The stream contains one pong, so
            // after round number split there are split of them.
            Headless.Until(() => server.Protocol.Received.Count == 4 && server.Pongs == split);
            Assert.Equal([1, 2, -3, 4], server.Protocol.Received);
            var responses = new byte[8];
            // TCP may deliver the two answers in pieces, so this reads until all 8 bytes are
            // there.
            for (int read = 0; read < responses.Length;)
                read += server.Socket.Receive(responses.AsSpan(read));
            Assert.Equal([.. pong, .. pong], responses);
        }
        // Only the pings were answered; the pong and the close frame caused no bytes, and the
        // messages behind the close frame still arrived.
        Assert.Equal(0, server.Socket.Available);
        Assert.Empty(Headless.Errors);
    });

    [Fact]
    public void ManyMessages_AreSpreadOverFrames() => FreshClient.Run(static () =>
    {
        using var server = new RawServer();

        // When handling takes long, each frame handles only a twentieth of the waiting messages.
        Queue(server, 1000);
        server.Protocol.Reaction = () => Headless.Time.Advance(0.005);
        Headless.Frame();
        Assert.Equal(50, server.Protocol.Received.Count);
        Headless.Frame();
        // 950 messages were left, and a twentieth of them, 47.5, is rounded up to 48.
        Assert.Equal(50 + 48, server.Protocol.Received.Count);

        // Handling takes no more time now, so the remaining 902 messages fit into one frame.
        server.Protocol.Reaction = null;
        Headless.Frame();
        Assert.Equal(1000, server.Protocol.Received.Count);
    });

    [Fact]
    public void MessageHandler_CanPauseTheFollowingMessages() => FreshClient.Run(static () =>
    {
        using var server = new RawServer();
        Queue(server, 10);

        // The handler pauses twice. Messages continue only when both pauses have ended.
        server.Protocol.Reaction = () =>
        {
            // Pauses are counted: the second assignment isn't redundant, and each false needs a
            // true of its own.
            server.Connect.CanBDealNetMsg = false;
            server.Connect.CanBDealNetMsg = false;
        };
        Headless.Frame();
        Assert.Single(server.Protocol.Received);
        server.Connect.CanBDealNetMsg = true;
        Headless.Frame();
        Assert.Single(server.Protocol.Received);
        server.Connect.CanBDealNetMsg = true;
        Headless.Frame();
        // The second message runs the same handler, which pauses twice again, so the other eight
        // keep waiting.
        Assert.Equal(2, server.Protocol.Received.Count);
    });

    [Fact]
    public void SteadyConnection_AllocatesOnlyItsMessages() => FreshClient.Run(static () =>
    {
        const int Series = 20;
        const int Rounds = 200;
        const int MessageSize = 40;
        const int SmallestObject = 24;
        using var server = new RawServer();
        byte[] frames = [.. RawServer.Frame(5), .. ping];
        var response = new byte[4];
        // A list that grows would allocate during the measurement, so it gets room for all 4000
        // numbers first.
        server.Protocol.Received.Capacity = Series * Rounds;
        long least = long.MaxValue;
        for (int series = 1; series <= Series; series++)
        {
            long before = GC.GetTotalAllocatedBytes(precise: true);
            for (int i = 0; i < Rounds; i++)
            {
                int count = server.Protocol.Received.Count;
                server.Socket.Send(frames);
                // Waits for the pong while this thread calls no Update: pings are answered without
                // it. The message itself is handled only in the loop below.
                server.Socket.Receive(response);
                while (server.Protocol.Received.Count == count)
                    server.Connect.Update();
            }
            least = Math.Min(least, GC.GetTotalAllocatedBytes(precise: true) - before);
        }

        // Other threads of the process sometimes allocate, too. The series that allocates least shows what a message costs,
        // precisely enough to notice one more object per message.
        Assert.InRange(least, 0, Rounds * (MessageSize + SmallestObject / 2));
    });

    /// <summary>Receives messages while handling is paused.</summary>
    static void Queue(RawServer server, int count)
    {
        server.Connect.CanBDealNetMsg = false;
        // The callers count on all messages waiting before the next frame: 50 handled in the first
        // one means that 1000 were there.
        server.Send([.. Enumerable.Range(0, count).SelectMany(i => RawServer.Frame(i))]);
        server.Connect.CanBDealNetMsg = true;
    }
}

/*
 * Connects the client to an EchoServer and checks what each side receives, or how the client
 * reacts to a fault that the server puts in. Connect returns once the client reports success,
 * while tests of a failing key exchange open the connection themselves. Headless.Until waits for a
 * condition, and protocol.Received lists the timestamps that got through. Where Headless.Errors is
 * checked, it must hold exactly the expected errors, so an extra one fails the test.
 */
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>The client's connection to a server, over real sockets.</summary>
public sealed class ConnectionTests
{
    [Fact]
    public void EncryptedMessages_ArriveOnBothSides() => FreshClient.Run(static () => Exchange(crypto: true));

    [Fact]
    public void PlainMessages_ArriveOnBothSides() => FreshClient.Run(static () => Exchange(crypto: false));

    [Fact]
    public void WrongSequenceNumber_SendsThePlayerBackToTheLogin() =>
        FreshClient.Run(static () => AssertLeadsToTheLogin("miscount"));

    [Fact]
    public void DamagedMessage_SendsThePlayerBackToTheLogin() => FreshClient.Run(static () => AssertLeadsToTheLogin("corrupt=2"));

    [Fact]
    public void MessageBeforeTheKeyExchange_IsNotSent() => FreshClient.Run(static () =>
    {
        // A silent server accepts the connection but sends no key, which keeps the client in the
        // state between the two.
        using var server = new EchoServer { Faults = Faults.Parse("silent") };
        var manager = Headless.Start();
        Assert.False(manager.SendNetMessage(new Client_Time_Delay()));
        Headless.Open(manager, server);
        Headless.Until(() => manager.IsGameServerConnected);
        Headless.Frame();
        Assert.False(manager.SendNetMessage(new Client_Time_Delay()));
        // Two messages were refused, the first without a connection and the second without a key,
        // but a single error is logged for both.
        Assert.Contains("before RC4 sharedKey created", Assert.Single(Headless.Errors));
    });

    [Fact]
    public void ServerWithoutKey_IsRejected() => FreshClient.Run(static () =>
    {
        using var server = new EchoServer { Faults = Faults.Parse("keyless") };
        var manager = Headless.Start();
        Headless.Open(manager, server);
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Fail));
        Assert.DoesNotContain(GameMessage.ConnectMsg_Connect_Success, Headless.Events);
        // A rejected connection is dropped, not kept for another try.
        Assert.Null(manager.Connect);
        Assert.Single(Headless.Errors);
    });

    [Fact]
    public void MessagesInSingleBytes_AreUnderstood() => FreshClient.Run(static () =>
    {
        using var server = new EchoServer { Faults = Faults.Parse("split=1, delay=1") };
        var (manager, protocol) = Connect(server);
        manager.SendNetMessage(new Client_Time_Delay { Timestamp = 6 });
        Headless.Until(() => protocol.Received.Count == 1);
        Assert.Equal([6], protocol.Received);
    });

    [Fact]
    public void SecondConnection_ReplacesTheFirst() => FreshClient.Run(static () =>
    {
        using var server = new EchoServer();
        var (manager, _) = Connect(server);
        // The success event of the first connection would otherwise end the wait below at once.
        Headless.Events.Clear();
        var protocol = Headless.Open(manager, server);
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Success));
        manager.SendNetMessage(new Client_Time_Delay { Timestamp = 5 });
        // One remaining peer means that the server has let go of the first connection.
        Headless.Until(() => protocol.Received.Count == 1 && server.Peers.Count == 1);
        Assert.Empty(Headless.Errors);
    });

    static void Exchange(bool crypto)
    {
        using var server = new EchoServer { Crypto = crypto };
        var (manager, protocol) = Connect(server);
        // The setting was given to the server, so the client must have learned it over the
        // connection.
        Assert.Equal(crypto, NetCryptMgr.Instance.GetConnectMsg(GGameTcpConnect.Name).NeedCrypt);
        var raised = new List<long>();
        GNetManager.Instance.AddNetMsgReceiver(
            (uint)ServerMessageID.ServerTimeDelay, e => raised.Add(((Server_Time_Delay)e.Data!).Timestamp));
        // Larger numbers take more bytes, so the messages differ in length.
        var times = Enumerable.Range(1, 100).Select(i => (long)i << i % 60).ToArray();
        // Sends all 100 without waiting between them, so the comparisons below check order as well
        // as content. The times start with 1 << 1 = 2, and some lose their top bits: 59 << 59 is
        // negative.
        foreach (long time in times)
            Assert.True(manager.SendNetMessage(new Client_Time_Delay { Timestamp = time }));
        Headless.Until(() => raised.Count == times.Length);
        Assert.Equal(times, raised);
        Assert.Equal(times, protocol.Received);
        Assert.Empty(Headless.Errors);
    }

    /// <summary>Checks that a wrong or damaged message from the server leads back to the login.</summary>
    static void AssertLeadsToTheLogin(string faults)
    {
        using var server = new EchoServer { Faults = Faults.Parse(faults) };
        var (manager, protocol) = Connect(server);
        manager.SendNetMessage(new Client_Time_Delay { Timestamp = 1 });
        Headless.Until(() => Headless.Events.Contains(GameMessage.InvalidServerMsgNeedBack2Login));
        // The bad message is discarded before the protocol sees it.
        Assert.Empty(protocol.Received);
        Assert.Contains("Error Server Msg Seed", Assert.Single(Headless.Errors));
    }

    static (GTCPConnectManager, TimeProtocol) Connect(MessageServer server)
    {
        var manager = Headless.Start();
        var protocol = Headless.Open(manager, server);
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Success));
        return (manager, protocol);
    }
}

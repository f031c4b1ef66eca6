/*
 * Checks how frames that an EchoServer sends travel through the client's protocols to the
 * listeners registered by message id. Connect starts the headless client, opens a connection and
 * waits for its success event; Open alone returns without waiting. Two tests replace the default
 * protocol with the nested ones, whose overrides record what gets called. Sending and handling are
 * not simultaneous, so the tests wait with Headless.Until for a recorded result before they
 * compare.
 */
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Servers;
using Tovrin;

namespace Game.Tests;

/// <summary>How protocols handle received messages.</summary>
public sealed class ProtocolTests
{
    [Fact]
    public void ReceivedMessage_IsRaisedOnce() => FreshClient.Run(static () =>
    {
        using var server = new EchoServer();
        var connect = Connect(server);
        // The default protocol has to go, so that the events counted below come from the two added
        // protocols alone.
        connect.RemoveProtocol(nameof(GTovrinProtocolImpl));
        connect.AddProtocol(new GameProtocol());
        connect.AddProtocol(new LobbyProtocol());

        var raised = new List<string>();
        // The array fixes one order for registering, sending and comparing, and the query runs
        // only once.
        var messages = Received().ToArray();
        // The label takes its name from the received object, not from the loop's type, so a
        // message parsed as the wrong type shows up in the comparison.
        foreach (var (id, type) in messages)
            GNetManager.Instance.AddNetMsgReceiver(id, e => raised.Add($"{id} {((IMessage)e.Data!).Descriptor.Name}"));
        // Parsing zero bytes gives a message whose fields have their defaults, so no type needs
        // its own test data.
        foreach (var (id, type) in messages)
            server.Peers[0].Send((ServerMessageID)id, type.Parser.ParseFrom(ByteString.Empty));

        // Waiting for at least this many events lets a duplicate through: it appears in the list
        // and makes the comparison fail.
        Headless.Until(() => raised.Count >= messages.Length);
        Assert.Equal(messages.Select(message => $"{message.Id} {message.Type.Name}"), raised);
        const int FromGame = 420;
        const int FromLobby = 58;
        const int FromBoth = 1;
        // 420 + 58 + 1 is 479. The comparison above uses the same query on both sides, so only
        // this number notices when the query itself finds fewer messages.
        Assert.Equal(FromGame + FromLobby + FromBoth, raised.Count);
        Assert.Empty(Headless.Errors);
    });

    [Fact]
    public void MessagesFromOtherConnections_AreNotHandled() => FreshClient.Run(static () =>
    {
        using var server = new EchoServer();
        var protocol = Connect(server).GetProtocol(nameof(GTovrinProtocolImpl))!;
        Assert.True(protocol.DealProtocol(Frame(ServerMessageID.ServerProp)));
        // No message, two that only clients send, and one that another protocol handles.
        Assert.All([0u, 502u, 4000u, 1500u], id => Assert.False(protocol.DealProtocol(Frame((ServerMessageID)id))));

        // The lookup also works for messages that clients send. A type without an id gives 0,
        // which is no valid message id.
        Assert.Equal(1u, protocol.GetCmdIDByType(typeof(Client_Login_Req)));
        Assert.Equal(0u, protocol.GetCmdIDByType(typeof(Client_Auth)));

        // Without a connection, the frame that was accepted above is refused and exactly one error
        // is logged; Assert.Single fails on a second one.
        protocol.Connect = null;
        Assert.False(protocol.DealProtocol(Frame(ServerMessageID.ServerProp)));
        Assert.Contains("has no connection", Assert.Single(Headless.Errors));
    });

    [Fact]
    public void Message_IsPrintedBeforeItsReactionAndEvent() => FreshClient.Run(static () =>
    {
        using var server = new EchoServer();
        var connect = Connect(server);
        connect.RemoveProtocol(nameof(GTovrinProtocolImpl));
        var protocol = new GameProtocol();
        connect.AddProtocol(protocol);
        // This protocol comes after GameProtocol, so its count shows whether a frame is passed on
        // when the protocol before it handles the frame or throws.
        var next = new CountingProtocol();
        connect.AddProtocol(next);
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerTimeDelay, _ => protocol.Steps.Add("raised"));

        server.Peers[0].Send(ServerMessageID.ServerTimeDelay, new Server_Time_Delay { Timestamp = 1 });
        server.Peers[0].Send(ServerMessageID.ServerTimeDelay, new Server_Time_Delay { Timestamp = GameProtocol.Unraised });
        server.Peers[0].Send(ServerMessageID.ServerTimeDelay, new Server_Time_Delay { Timestamp = GameProtocol.Failing });
        server.Peers[0].Send(ServerMessageID.ServerTimeDelay, new Server_Time_Delay { Timestamp = 1 });
        // The second and third message raise nothing, so the second "raised" can only come from
        // the last message.
        Headless.Until(() => protocol.Steps.Count(step => step == "raised") == 2);

        string[] raised = ["print", "react", "test", "raised"];
        // The first and last message take four steps each. The unraised one stops after "test",
        // and the failing one throws before it can add "react", so it leaves only "print".
        Assert.Equal([.. raised, "print", "react", "test", "print", .. raised], protocol.Steps);
        Assert.Contains("DealProtocol", Assert.Single(Headless.Errors));
        // The exception in GameProtocol costs neither this protocol its frame nor the connection
        // its later messages.
        Assert.Equal(4, next.Seen);
    });

    [Fact]
    public void ServerTexts_AreKeptAfterReconnecting() => FreshClient.Run(static () =>
    {
        using var server = new EchoServer();
        var first = Connect(server).GetProtocol(nameof(GTovrinProtocolImpl));
        var text = new Server_DoConfigLocalLanguageReq { ConfigId = 5 };
        server.Peers[0].Send(ServerMessageID.ServerDoConfigLocalLanguageReq, text);
        Headless.Until(() => GTovrinProtocolImpl.ServerTextKeys.Any());
        // The first connection has already recorded a success event. Without clearing it, the wait
        // below would end before the second connection is ready.
        Headless.Events.Clear();
        var second = Open(server).GetProtocol(nameof(GTovrinProtocolImpl));
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Success));
        Assert.NotNull(second);
        // The new connection has its own protocol object, so the texts only survive because they
        // are kept statically.
        Assert.NotSame(first, second);
        Assert.Single(GTovrinProtocolImpl.ServerTextKeys);
    });

    /// <summary>The event is raised when the connection is ready, so that listeners can send messages at once.</summary>
    [Fact]
    public void ListenerOfTheKeyExchange_CanSendMessages() => FreshClient.Run(static () =>
    {
        using var server = new EchoServer();
        Headless.Start();
        // The listener must be registered before Open, because the key exchange is part of
        // connecting.
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerExchangeKeyResponse,
            _ => Assert.True(GTovrinProtocolImpl.GSendNetMessage(new Client_Time_Delay())));
        Open(server);
        Headless.Until(() => server.Received == 1);
        Assert.Empty(Headless.Errors);
    });

    /// <summary>
    /// Starts the client, so a test calls this once and uses Open for a further connection.
    /// </summary>
    static GTCPConnect Connect(MessageServer server)
    {
        Headless.Start();
        var connect = Open(server);
        Headless.Until(() => Headless.Events.Contains(GameMessage.ConnectMsg_Connect_Success));
        return connect;
    }

    /// <summary>
    /// Returns while the connection is still being made. Callers must wait for an event or a
    /// received message before they rely on it.
    /// </summary>
    static GTCPConnect Open(MessageServer server)
    {
        var manager = GameApp.Instance.ConnectManager;
        manager.serverIp = "127.0.0.1";
        manager.Port = server.Port;
        manager.ConnectAsync();
        return manager.Connect!;
    }

    /// <summary>
    /// Builds a frame from an id alone, which suffices for tests that call DealProtocol directly.
    /// </summary>
    static ProtocolStruct Frame(ServerMessageID id) => new(new MsgHead { Id = (uint)id });

    /// <summary>All messages that servers send after the key exchange.</summary>
    static IEnumerable<(uint Id, MessageDescriptor Type)> Received() =>
        from id in MessageDefineReflection.Descriptor.FindTypeByName<EnumDescriptor>("ServerMessageID").Values
        join type in Schemas.Messages on $"tovrin.{id.Name}" equals type.FullName
        where id.Number != (int)ServerMessageID.ServerExchangeKeyResponse
        select ((uint)id.Number, type);

    /// <summary>
    /// Adds nothing, so that the test exercises the handling of the base class as it is.
    /// </summary>
    sealed class LobbyProtocol : GGameClientBase;

    /// <summary>Counts the received messages with the server's time.</summary>
    sealed class CountingProtocol : GProtocol
    {
        public int Seen { get; private set; }

        /// <summary>
        /// Returning false claims no frame, so counting doesn't change how the frame is treated.
        /// </summary>
        public override bool DealProtocol(ProtocolStruct frame)
        {
            if (frame.protoId == (uint)ServerMessageID.ServerTimeDelay)
                Seen++;
            return false;
        }
    }

    /// <summary>Records the steps in which a message with the server's time is handled.</summary>
    sealed class GameProtocol : GTovrinBase
    {
        /// <summary>
        /// The timestamp tells GameProtocol how to behave. Values other than these two, such as 1,
        /// take the normal path.
        /// </summary>
        public const long Unraised = 2;
        public const long Failing = 3;

        public List<string> Steps { get; } = [];

        protected override void Print_Server_Time_Delay(Server_Time_Delay message) => Steps.Add("print");

        /// <summary>
        /// Throws before recording, so a failed reaction leaves no "react" among the steps.
        /// </summary>
        protected override void ON_Server_Time_Delay(Server_Time_Delay message)
        {
            if (message.Timestamp == Failing)
                throw new InvalidOperationException("the reaction fails");
            Steps.Add("react");
        }

        /// <summary>
        /// Returning false keeps the event from being raised, though the message has been printed
        /// and reacted to by then.
        /// </summary>
        protected override bool NeedDispatch_Server_Time_Delay(Server_Time_Delay message)
        {
            Steps.Add("test");
            return message.Timestamp != Unraised;
        }
    }
}

/*
 * Follows a message from its id to its type and on to its receivers, and checks the traffic
 * statistics. GNetTypeCmdMapping connects ids, types and parsers; GNetManager passes a message to
 * the listeners of its id and to marked methods of injected objects. The handlers here write what
 * they get into the shared list, whose order shows who was called first. Messages can also enter
 * without a network, as a ProtocolStruct given to DealProtocol.
 */
using Google.Protobuf;
using Tovrin;

namespace Game.Tests;

/// <summary>Which type a message has, and who receives it.</summary>
public sealed class MessageRoutingTests
{
    const uint TimeMessage = (uint)ServerMessageID.ServerTimeDelay;
    const uint OtherMessage = 7;

    /// <summary>
    /// Static, because the static test body and both handlers use it. The test that reads it
    /// expects it to be empty at its start.
    /// </summary>
    static readonly List<string> received = [];

    [Fact]
    public void IdSharedWithASentMessage_MeansTheReceivedOne()
    {
        var mapping = new GNetTypeCmdMapping();
        mapping.RegisterCmd(1, Client_Time_Delay.Parser);
        mapping.RegisterCmd(1, Server_Time_Delay.Parser);
        // Both types keep their id, but the id leads only to the server's type, which was
        // registered second.
        Assert.Equal(typeof(Server_Time_Delay), mapping.GetTypeByCmdID(1));
        Assert.Same(Server_Time_Delay.Parser, mapping.GetParseByType<Server_Time_Delay>());
        Assert.Equal(1u, mapping.GetCmdIDByType(typeof(Client_Time_Delay)));
        // A type that was never registered has the id 0 and no parser.
        Assert.Equal(0u, mapping.GetCmdIDByType(typeof(Client_Ping)));
        Assert.Null(mapping.GetParseByType<Client_Ping>());
    }

    [Fact]
    public void Message_ReachesListenersAndMarkedMethods() => FreshClient.Run(static () =>
    {
        using var server = new RawServer();
        var marked = new Marked();
        GUtility.Inject(marked);
        // The same method is added twice; only these objects tell the two registrations apart.
        object first = new(), second = new();
        GNetManager.Instance.AddNetMsgReceiverWithData(TimeMessage, OnTime, first);
        GNetManager.Instance.AddNetMsgReceiverWithData(TimeMessage, OnTime, second);
        GNetManager.Instance.DispatchNetMsg(TimeMessage, new Server_Time_Delay { Timestamp = 3 });
        // Has the right type but another id, and reaches nobody: the id decides, not the type of
        // the object.
        GNetManager.Instance.DispatchNetMsg(OtherMessage, new Server_Time_Delay { Timestamp = 4 });
        Assert.Equal(["marked 3", "3", "3"], received);

        received.Clear();
        GUtility.UnInject(marked);
        // Removes only the registration with this object, so the other one still reports the 5.
        GNetManager.Instance.RemoveNetMsgReciverWithData(TimeMessage, OnTime, first);
        GNetManager.Instance.DispatchNetMsg(TimeMessage, new Server_Time_Delay { Timestamp = 5 });
        Assert.Equal(["5"], received);
    });

    [Fact]
    public void RecordedMessage_IsHandledLikeAReceivedOne() => FreshClient.Run(static () =>
    {
        using var server = new RawServer();
        var body = new Server_Time_Delay { Timestamp = 9 }.ToByteString();
        // Handles a frame built from an id and a body, with nothing sent by the server.
        Assert.True(server.Protocol.DealProtocol(new ProtocolStruct(new MsgHead { Id = TimeMessage, Data = body })));
        Assert.Equal([9], server.Protocol.Received);

        MsgHead? recorded = null;
        // The event hands out the head of a frame, whose Data still is the serialized body. Such a
        // head is what the ProtocolStruct above is made of.
        server.Connect.OnDealProtocolEvent = (frame, _) => recorded = frame.head;
        server.Send(RawServer.Frame(10));
        Headless.Until(() => recorded != null);
        Assert.Equal(10, Server_Time_Delay.Parser.ParseFrom(recorded!.Data).Timestamp);
    });

    [Fact]
    public void Traffic_IsCountedByMessageAndServer()
    {
        var logger = new NetStreamLogger();
        logger.Log(50, "Client_Time_Delay", 10, []);
        logger.Log(50, "Client_Time_Delay", 30, []);
        logger.Log(7, "7", 5, []);
        logger.LogRawServerLength("::1", 80, 2048);
        Assert.Equal(new NetLogNode(50, "Client_Time_Delay", Count: 2, WholeBytes: 40, MaxBytes: 30), logger.Messages["Client_Time_Delay"]);
        // The message named "7" counts among all bytes, 10 + 30 + 5 = 45, but not among those of
        // the client.
        Assert.Equal((45, 40, 2), (logger.AllBytes, logger.ClientAllBytes, logger.ClientCount));

        string file = Path.GetTempFileName();
        logger.ToFile(file);
        string report = File.ReadAllText(file);
        File.Delete(file);
        Assert.Contains("[::1]:[80]------>> ClientRawSize:0 KB,ServerRawSize:2 KB", report);
        // 40 bytes are 40 / 1024 = 0.0390625 KB; the largest message is given in bytes.
        Assert.Contains("[50]:[Client_Time_Delay]=>{ All:0.0390625KB,Count:2,MaxByte:30 Bytes }", report);
    }

    static void OnTime(GEvent e) => received.Add(((Server_Time_Delay)e.Data!).Timestamp.ToString());

    sealed class Marked
    {
        /// <summary>
        /// The attribute names no message, so the parameter's type has to tell which one the method
        /// receives.
        /// </summary>
        [GNetMsgReceiver]
        public void OnTime(Server_Time_Delay message) => received.Add("marked " + message.Timestamp);
    }
}

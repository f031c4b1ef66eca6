/*
 * Checks the bytes of the platform library's records and the events of the objects that the
 * library calls back. Record tests compare the hex text of Encode with bytes put together by hand,
 * or decode the bytes into a new record. The object tests run inside FreshClient.Run on a
 * LocalCore, where Headless.Frame lets time pass and events arrive before they are checked. Mixed
 * adds a record with a map and lists, and UpdatedObject an object that counts its updates.
 */
using System.Text;
using Play;

namespace Game.Tests;

public sealed class KyrostBufferTests
{
    const int ConnectorType = 23;

    [Fact]
    public void Record_IsWrittenFieldByField()
    {
        // Numbers take four bytes with the highest first, and a text follows its length: "ok" is
        // 00000002 6F6B. -1 becomes FFFFFFFF.
        Assert.Equal("00000001" + "000000026F6B" + "00000002" + "FFFFFFFF", Hex(new ZephyxResult
        {
            ErrorCode = ZephyxErrorCode.InnerError,
            Reason = "ok",
            Extend = 2,
            Extend2 = -1,
        }));
        // A bool takes one byte. The first and last numbers aren't set here, so they show the
        // defaults 0 and 3.
        Assert.Equal("00000000" + "00000003616263" + "01" + "00000003", Hex(new QdirInitInfo { Url = "abc", EnableManualUpdate = true }));

        // Fields that are missing at the end keep their values. A text that is shorter than its announced length is an error.
        var result = new ZephyxResult { Reason = "before", Extend = 7 };
        Assert.True(result.Decode([]));
        // 256 + 244 is 500, the code of LeafNotFound. Only this field arrives, so Reason and
        // Extend stay as they were.
        Assert.True(result.Decode([0, 0, 1, 244]));
        Assert.Equal("LeafNotFound, 7, 0before", result.ToString());
        Assert.False(result.Decode([0, 0, 0, 0, 0, 0, 0, 5, 65]));
    }

    [Fact]
    public void ListsAndMaps_KeepTheirContent()
    {
        Assert.Equal("00000005", Hex(new ActionBufferBase { action = 5 }));
        Assert.Equal("00000002" + "0000000161" + "000000026263", Hex(new StringList(["a", "bc"])));
        var info = new ConnectedInfo { currentIP = "here" };
        Assert.True(info.Decode([]));
        Assert.Equal("here", info.currentIP);
        Assert.False(info.Decode([0, 0, 0, 5, 65]));

        // The short keys take two bytes and the ulong eight. Each collection starts with its
        // count, and an empty text is just the length 0.
        var mixed = new Mixed { Numbers = { [0x1234] = true, [1] = false }, Names = { "", "b" }, Longs = { 1 } };
        Assert.Equal(
            "00000002" + "123401" + "000100" + "00000002" + "00000000" + "0000000162" + "00000001" + "0000000000000001", Hex(mixed));
        // The old name must be gone after decoding: a list is replaced, not extended.
        var read = new Mixed { Names = { "old" } };
        Assert.True(read.DecodeWhole(mixed.Encode()));
        Assert.Equal(Hex(mixed), Hex(read));
        // Key 1 comes twice in this map of two entries, which makes decoding fail.
        Assert.False(read.Decode([0, 0, 0, 2, 0, 1, 1, 0, 1, 0]));
        Assert.Throws<NotSupportedException>(() => new KyrostBufferWriter().Serialize([1.5f]));

        var frame = new FrameInfo { FrameId = 3, DataCollection = { new RelayData { PlayerId = 7, data = [1, 2], SequenceId = 9 } } };
        var frames = new FrameCollection { Frames = { frame, frame.Clone() } };
        Assert.Equal(Hex(frames), Hex(Copy(frames)));
        // 200 is too large for a signed byte and 60000 for a signed 16-bit number, so both would
        // come back changed if they were read as such.
        var profile = new FrameProfile { inputCount = 200, recvSpeedMS = 60000 };
        Assert.Equal(54, profile.Encode().Length);
        Assert.Equal((200, 60000), (Copy(profile).inputCount, Copy(profile).recvSpeedMS));

        var service = new ServiceConnectorInitInfo { UnitID = 5, ServiceName = "mail" };
        Assert.Equal((5ul, "mail", 1u), (Copy(service).UnitID, Copy(service).ServiceName, Copy(service).InfoType));
        Assert.Null(RouteInfoBase.CreateRouteInfo(RouteType.LoginPosition));
        var route = (NameDataRouteInfo)RouteInfoBase.CreateRouteInfo(RouteType.NameData)!;
        (route.AllowLost, route.ServiceName, route.UserData) = (false, "a", "b");
        Assert.Equal("00000005" + "00" + "0000000161" + "0000000162", Hex(route.CopyInstance()));

        // Decodes into a new record, so a value that differs from the defaults must have come
        // through the bytes.
        static T Copy<T>(T record) where T : KyrostBufferBase, new()
        {
            var copy = new T();
            Assert.True(copy.DecodeWhole(record.Encode()));
            return copy;
        }
    }

    [Fact]
    public void RegisteredObjects_ReceiveUpdatesAndResults() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        const int Tree = 3;
        var platform = new LocalPlatform { Directory = { [Tree] = [new() { Name = "Valley" }, new() { Name = "Inn", Url = "here" }] } };
        var library = new LocalCore(platform, static () => "");
        var updatedObject = new UpdatedObject(library) { UpdateTimeLeft = 0.5f };
        // If each frame takes 0.2 off the 0.5 seconds, they run out in the third one, so five
        // frames bring one timeout.
        for (int i = 0; i < 5; i++)
            Headless.Frame(0.2);
        Assert.Equal((0ul, 5, 1), (updatedObject.ObjectId, updatedObject.Frames, updatedObject.TimeOuts));
        updatedObject.Destroy();
        Headless.Frame(0.2);
        Assert.Equal(5, updatedObject.Frames);

        var core = new Zephyx(library);
        // A connector needs an initialized core: before Initialize this throws, while a failed
        // connection afterwards is reported in the result.
        Assert.Throws<InvalidOperationException>(() => core.CreateConnector(ConnectorType, manualUpdate: false, autoReconnect: false));
        Assert.True(core.Initialize(new InitializeInfo(5, "key")).IsSuccess);
        Assert.False(core.CreateConnector(ConnectorType, manualUpdate: false, autoReconnect: false)
            .Connect(channel: 0, ["a", "b"], clearBuffer: false).IsSuccess);

        var directory = new Qdir(library);
        var received = new List<string>();
        directory.QueryAllEvent += (result, all) => received.Add($"{result.ErrorCode} {all!.TreeList[0].TreeId}");
        // A leaf that isn't found is null, which leaves the space at the end of "LeafNotFound ".
        directory.QueryLeafEvent += (result, leaf) => received.Add($"{result.ErrorCode} {leaf?.GetNode()!.Name}");
        directory.QueryAll();

        // The ids of the entries count up from the id of their tree.
        directory.QueryLeaf(Tree, leafId: Tree + 1);
        // Valley has the id 3 and Inn 4, so there is no entry 9.
        directory.QueryLeaf(Tree, leafId: 9);
        directory.Update();
        Headless.Frame();
        Assert.Equal(["Success 3", "Success Inn", "LeafNotFound "], received);
    });

    [Fact]
    public void TruncatedTree_IsRejected()
    {
        var tree = new TreeInfo();
        foreach (string name in new[] { "Valley", "Meadow", "Brook" })
        {
            int id = tree.NodeList.Count + 5;
            tree.NodeList.Add(NodeWrapper.Of(new CategoryNode { Id = id, ParentId = TreeNodeBase.NoParent, Name = name }));
            var leaf = new LeafNode { Id = id + 1, ParentId = id, Flag = TreeNodeFlag.Fine, Url = "http://" + name };
            leaf.CustomData.UserData = "1.11";
            // The list holds 1, 3 and 5 nodes here, so the leaves get 0, 2 and 4 roles. The shift
            // makes ids that need more than 32 bits.
            for (ulong role = 1; role < (ulong)tree.NodeList.Count; role++)
                leaf.RoleInfos.Add(new QDirRoleInfo { RoleId = role << 40, RoleName = "Ännchen", LastLoginTime = ulong.MaxValue });
            tree.NodeList.Add(NodeWrapper.Of(leaf));
        }
        byte[] bytes = tree.Encode();
        var read = new TreeInfo();
        Assert.True(read.DecodeWhole(bytes));
        Assert.Equal(Convert.ToHexString(bytes), Hex(read));
        Assert.Equal(("http://Brook", 4ul << 40), (read.NodeList[5].Leaf!.Url, read.NodeList[5].Leaf!.RoleInfos[3].RoleId));
        // Every shorter prefix must fail, even the empty one and those that end between two nodes.
        // Decode is more lenient with the records above, where it accepts missing fields at the
        // end.
        for (int length = 0; length < bytes.Length; length++)
            Assert.False(new TreeInfo().DecodeWhole(bytes[..length]));
        // The bytes announce 2147483647 entries but only one byte follows. The answer must be
        // false, not an exception.
        Assert.False(new TreeInfo().Decode([127, 255, 255, 255, 0]));
    }

    [Fact]
    public void Connector_ReportsTheLibrarysEvents() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var library = new LocalCore(new LocalPlatform(), static () => "");
        var (first, second) = (new ZephyxConnector(library, ConnectorType), new ZephyxConnector(library, ConnectorType));
        Assert.Equal(first.ObjectId + 1, second.ObjectId);
        Assert.Equal(ZephyxErrorCode.Unknown, first.Initialize(new ConnectorInitInfo()).ErrorCode);
        var received = new List<string>();
        first.ConnectEvent += result => received.Add($"connect {result}");
        first.DisconnectEvent += result => received.Add($"disconnect {result.ErrorCode}");
        first.StateChangedEvent += (state, result) => received.Add($"{state} {result.ErrorCode}");
        first.RouteChangedEvent += server => received.Add($"server {server}");
        first.PingEvent += ping => received.Add($"ping {ping.Sequence} {ping.RTT}");
        byte[] success = new ConnectorResult { Reason = "ok", Extend = 1, Extend2 = 2, Extend3 = 3 }.Encode();
        Assert.Equal(26, success.Length);

        CallObject("OnConnected", 0, success, connected: true, "connect Success, 1, 2, 3ok");
        CallObject("OnStateChangedProc", (int)ConnectorState.Running, success, connected: false, "Running Success");
        CallObject("OnStateChangedProc", (int)ConnectorState.Reconnected, success, connected: true, "Reconnected Success");
        // A disconnect without a result is reported as InvalidArgument and leaves the connector
        // connected. The next call, with a successful result, ends the connection.
        CallObject("OnDisconnectProc", 0, [], connected: true, "disconnect InvalidArgument");
        CallObject("OnDisconnectProc", 0, success, connected: false, "disconnect Success");
        // The server's id arrives as decimal text, and the largest ulong shows that the whole
        // range is read.
        CallObject("OnRouteChangedProc", 0, Encoding.UTF8.GetBytes($"{ulong.MaxValue}"), connected: false, $"server {ulong.MaxValue}");

        // Pings have a number instead of a name. Damaged ones are ignored.
        const string Ping = "1003";
        CallObject(Ping, 0, new PingResult { Sequence = 7, RTT = 40 }.Encode(), connected: false, "ping 7 40");
        // CallObject only looks at the last event, which would still be "ping 7 40" if an ignored
        // call added the same line again. The count rules that out.
        int count = received.Count;
        CallObject(Ping, 0, new byte[33], connected: false, "ping 7 40");
        CallObject("Destroy", 0, [], connected: false, "ping 7 40");
        first.Destroy();
        // A callback for a destroyed object must neither raise an event nor log an error.
        CallObject("OnConnected", 0, success, connected: false, "ping 7 40");
        Assert.Equal(count, received.Count);
        Assert.Empty(Headless.Errors);

        void CallObject(string operation, int number, byte[] bytes, bool connected, string expected)
        {
            // Task.Run lets the callback come from another thread. Wait ends it before the frame,
            // after which the event must have arrived.
            Task.Run(() => library.Callback!(first.ObjectId, operation, number, bytes)).Wait();
            Headless.Frame();
            Assert.Equal((connected, expected), (first.Connected, received[^1]));
        }
    });

    sealed class Mixed : KyrostBufferBase
    {
        public Dictionary<short, bool> Numbers { get; } = [];

        public List<string> Names { get; } = [];

        public List<ulong> Longs { get; } = [];

        /// <summary>
        /// This one method serves both Encode and Decode, so the order of its calls is the order of
        /// the bytes in both directions.
        /// </summary>
        protected override void Serialize(KyrostBuffer buffer)
        {
            buffer.Serialize(Numbers);
            buffer.Serialize(Names);
            buffer.Serialize(Longs);
        }
    }

    sealed class UpdatedObject(IZephyxLibrary library) : KyrostObject(library, reflectible: false, acceptFrameUpdate: true)
    {
        public int Frames { get; private set; }

        public int TimeOuts { get; private set; }

        protected override Action<int, byte[]>? FindOperation(string name) => null;

        protected override void OnUpdate(float seconds) => Frames++;

        protected override void OnTimeOut() => TimeOuts++;
    }

    static string Hex(KyrostBufferBase record) => Convert.ToHexString(record.Encode());
}

using System.Text;

namespace Game.Tests;

public sealed class KyrostBufferTests
{
    [Fact]
    public void FieldsAreWrittenOneAfterTheOther()
    {
        Assert.Equal("00000001" + "000000026F6B" + "00000002" + "FFFFFFFF", Hex(new ZephyxResult
        {
            ErrorCode = ZephyxErrorCode.InnerError,
            Reason = "ok",
            Extend = 2,
            Extend2 = -1,
        }));
        Assert.Equal("00000000" + "00000003616263" + "01" + "00000003", Hex(new QdirInitInfo { Url = "abc", EnableManualUpdate = true }));

        var result = new ZephyxResult { Reason = "before", Extend = 7 };
        Assert.True(result.Decode([]));
        Assert.True(result.Decode([0, 0, 1, 244]));
        Assert.Equal("LeafNotFound, 7, 0before", result.ToString());
        Assert.False(result.Decode([0, 0, 0, 0, 0, 0, 0, 5, 65]));
    }

    [Fact]
    public void OnlyAWholeTreeIsTaken()
    {
        var tree = new TreeInfo();
        foreach (string name in new[] { "Valley", "Meadow", "Brook" })
        {
            int id = tree.NodeList.Count + 5;
            tree.NodeList.Add(NodeWrapper.Of(new CategoryNode { Id = id, ParentId = TreeNodeBase.NoParent, Name = name }));
            var leaf = new LeafNode { Id = id + 1, ParentId = id, Flag = TreeNodeFlag.Fine, Url = "http://" + name };
            leaf.CustomData.UserData = "1.11";
            for (ulong role = 1; role < (ulong)tree.NodeList.Count; role++)
                leaf.RoleInfos.Add(new QDirRoleInfo { RoleId = role << 40, RoleName = "Ännchen", LastLoginTime = ulong.MaxValue });
            tree.NodeList.Add(NodeWrapper.Of(leaf));
        }
        byte[] bytes = tree.Encode();
        var read = new TreeInfo();
        Assert.True(read.DecodeWhole(bytes));
        Assert.Equal(Convert.ToHexString(bytes), Hex(read));
        Assert.Equal(("http://Brook", 4ul << 40), (read.NodeList[5].Leaf!.Url, read.NodeList[5].Leaf!.RoleInfos[3].RoleId));
        for (int length = 0; length < bytes.Length; length++)
            Assert.False(new TreeInfo().DecodeWhole(bytes[..length]));
        Assert.False(new TreeInfo().Decode([127, 255, 255, 255, 0]));
    }

    [Fact]
    public void AConnectionFollowsWhatTheLibrarySays() => FreshClient.Run(static () =>
    {
        Headless.Prepare();
        var library = new LocalCore(new LocalPlatform(), static () => "");
        var (first, second) = (new ZephyxConnector(library, 23), new ZephyxConnector(library, 23));
        Assert.Equal(first.ObjectId + 1, second.ObjectId);
        Assert.Equal(ZephyxErrorCode.Unknown, first.Initialize(new ConnectorInitInfo()).ErrorCode);
        var heard = new List<string>();
        first.ConnectEvent += result => heard.Add($"connect {result}");
        first.DisconnectEvent += result => heard.Add($"disconnect {result.ErrorCode}");
        first.StateChangedEvent += (state, result) => heard.Add($"{state} {result.ErrorCode}");
        first.RouteChangedEvent += server => heard.Add($"server {server}");
        first.PingEvent += ping => heard.Add($"ping {ping.Sequence} {ping.RTT}");
        byte[] done = new ConnectorResult { Reason = "ok", Extend = 1, Extend2 = 2, Extend3 = 3 }.Encode();
        Assert.Equal(26, done.Length);

        Say("OnConnected", 0, done, connected: true, "connect Success, 1, 2, 3ok");
        Say("OnStateChangedProc", (int)ConnectorState.Running, done, connected: false, "Running Success");
        Say("OnStateChangedProc", (int)ConnectorState.Reconnected, done, connected: true, "Reconnected Success");
        Say("OnDisconnectProc", 0, [], connected: true, "disconnect InvalidArgument");
        Say("OnDisconnectProc", 0, done, connected: false, "disconnect Success");
        Say("OnRouteChangedProc", 0, Encoding.UTF8.GetBytes($"{ulong.MaxValue}"), connected: false, $"server {ulong.MaxValue}");
        Say("1003", 0, new PingResult { Sequence = 7, RTT = 40 }.Encode(), connected: false, "ping 7 40");
        int count = heard.Count;
        Say("1003", 0, new byte[33], connected: false, "ping 7 40");
        Say("Destroy", 0, [], connected: false, "ping 7 40");
        first.Destroy();
        Say("OnConnected", 0, done, connected: false, "ping 7 40");
        Assert.Equal(count, heard.Count);
        Assert.Empty(Headless.Errors);

        void Say(string operation, int number, byte[] bytes, bool connected, string expected)
        {
            Task.Run(() => library.Callback!(first.ObjectId, operation, number, bytes)).Wait();
            Headless.Frame();
            Assert.Equal((connected, expected), (first.Connected, heard[^1]));
        }
    });

    static string Hex(KyrostBufferBase record) => Convert.ToHexString(record.Encode());
}

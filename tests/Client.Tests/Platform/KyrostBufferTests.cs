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
        Assert.Equal((5, "http://Brook", 4ul << 40), (read.TreeId, read.NodeList[5].Leaf!.Url, read.NodeList[5].Leaf!.RoleInfos[3].RoleId));
        for (int length = 0; length < bytes.Length; length++)
            Assert.False(new TreeInfo().DecodeWhole(bytes[..length]));
        Assert.False(new TreeInfo().Decode([127, 255, 255, 255, 0]));
    }

    static string Hex(KyrostBufferBase record) => Convert.ToHexString(record.Encode());
}

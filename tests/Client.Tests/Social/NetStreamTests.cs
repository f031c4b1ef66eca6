using chat.base_define;
using chat.client;
using chat.common;
using Google.Protobuf;

namespace Game.Tests;

public sealed class NetStreamTests
{
    /// <summary>Otherwise, existing chat services wouldn't understand the client.</summary>
    [Fact]
    public void Frame_HasTheExpectedBytes()
    {
        Assert.Equal("02006604", Write(CmdCommonProtoId.KChatCommonPing, new Ping()));
        Assert.Equal("130016151C106C6B696F7D7E710D22551339260611",
            Write(CmdClientProtoId.KChatClientLoginReq, new LoginReq { Appid = "trstaco", Token = "t1", Uid = "#7" }));

        // This text is too long for a frame.
        Assert.Null(NetStream.Write(9, new MsgInfo { Guid = new string('a', 65_530) }));

        static string Write(Enum id, IMessage message) => Convert.ToHexString(NetStream.Write(Convert.ToInt32(id), message)!);
    }

    [Fact]
    public void DamagedFrame_IsSkipped()
    {
        byte[] damaged = NetStream.Write(9, new MsgInfo { Guid = "abc" })!;
        damaged[5] ^= 16; // announces a text that is far longer than the message
        byte[] stream =
        [
            .. NetStream.Write(6, new MsgDataServerAck { Guid = "a" })!, .. NetStream.Write(77, new MsgInfo { Guid = "of no known kind" })!,
            .. damaged, .. NetStream.Write(17, new MsgInfoListHead())!, .. NetStream.Write(6, new MsgDataServerAck { Guid = "b" })!,
        ];

        // The stream can arrive in two parts, cut anywhere.
        for (int cut = 0; cut <= stream.Length; cut++)
        {
            var received = new List<IMessage>();
            var first = stream[..cut];
            int done = NetStream.Read(first, received.Add);
            Assert.Equal(stream.Length - done, NetStream.Read(first[done..].Concat(stream[cut..]).ToArray(), received.Add));
            Assert.Equal([new MsgDataServerAck { Guid = "a" }, new MsgInfoListHead(), new MsgDataServerAck { Guid = "b" }], received);
        }

        // If the length of a frame is wrong, it is unknown where the next one starts.
        Assert.Throws<InvalidDataException>(() => NetStream.Read(new byte[4], _ => { }));
    }
}

using System.Buffers.Binary;
using chat.base_define;
using chat.client;
using Engine;
using Google.Protobuf;

namespace Game;

/// <summary>
/// The format of messages to and from the chat service: two bytes with the length of the rest, two with the message's id, and the
/// body. Everything except the length is masked.
/// </summary>
[NotReplaceable]
public static class NetStream
{
    const int HeadLength = sizeof(ushort) + sizeof(short);

    public const int MaxFrameLength = sizeof(ushort) + ushort.MaxValue;

    static readonly Dictionary<int, MessageParser> parsers = new()
    {
        [(int)CmdClientProtoId.KChatClientChannelChangeMemberRsp] = ChannelChangeMemberRsp.Parser,
        [(int)CmdClientProtoId.KChatClientLoginRsp] = LoginRsp.Parser,
        [(int)CmdClientProtoId.KChatClientMsgDataServerAck] = MsgDataServerAck.Parser,
        [(int)CmdClientProtoId.KChatClientMsgHistoryRsp] = MsgHistoryRsp.Parser,
        [(int)CmdClientProtoId.KChatClientMsgInfo] = MsgInfo.Parser,
        [(int)CmdClientProtoId.KChatClientMsgInfoList] = MsgInfoList.Parser,
        [(int)CmdClientProtoId.KChatClientMsgInfoListHead] = MsgInfoListHead.Parser,
        [(int)CmdClientProtoId.KChatClientNetStatusClient] = NetStatusClient.Parser,
        [(int)CmdClientProtoId.KChatClientForbidTimeRsp] = ForbidTimeRsp.Parser,
    };

    /// <summary>The key of the mask. The service must use the same key.</summary>
    public static byte[] Key { get; set; } = [.. Enumerable.Range(1, 53).Select(number => (byte)number)];

    /// <returns>Null if the message is too long for a frame.</returns>
    public static byte[]? Write(int id, IMessage message)
    {
        int size = HeadLength + message.CalculateSize();
        if (size > MaxFrameLength)
            return null;
        var frame = new byte[size];
        BinaryPrimitives.WriteUInt16LittleEndian(frame, (ushort)(size - sizeof(ushort)));
        BinaryPrimitives.WriteInt16LittleEndian(frame.AsSpan(sizeof(ushort)), (short)id);
        message.WriteTo(frame.AsSpan(HeadLength));
        Mask(frame);
        return frame;
    }

    /// <summary>Reads all complete frames. Invalid messages are skipped.</summary>
    /// <returns>How many bytes were read.</returns>
    /// <exception cref="InvalidDataException">The stream is damaged.</exception>
    public static int Read(Span<byte> received, Action<IMessage> onMessage)
    {
        int done = 0;
        while (received.Length - done >= sizeof(ushort))
        {
            int size = sizeof(ushort) + BinaryPrimitives.ReadUInt16LittleEndian(received[done..]);
            if (size < HeadLength)
                throw new InvalidDataException("a frame is too short for its id");
            if (size > received.Length - done)
                break;
            var frame = received.Slice(done, size);
            done += size;
            Mask(frame);
            int id = BinaryPrimitives.ReadInt16LittleEndian(frame[sizeof(ushort)..]);
            if (Parse(id, frame[HeadLength..]) is { } message)
                onMessage(message);
        }
        return done;
    }

    /// <summary>Masks or unmasks everything after the length.</summary>
    static void Mask(Span<byte> frame)
    {
        var masked = frame[sizeof(ushort)..];
        for (int i = 0; i < masked.Length; i++)
            masked[i] ^= (byte)(Key[i % Key.Length] + masked.Length);
    }

    static IMessage? Parse(int id, ReadOnlySpan<byte> body)
    {
        if (!parsers.TryGetValue(id, out var parser))
        {
            Log.Warning($"The chat service sent an unknown message: {id}");
            return null;
        }
        try
        {
            return parser.ParseFrom(body);
        }
        catch (InvalidProtocolBufferException e)
        {
            Log.Warning($"A message of kind {id} from the chat service is damaged: {e.Message}");
            return null;
        }
    }
}

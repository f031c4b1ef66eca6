using Google.Protobuf;

namespace Game;

/// <summary>One received message on its way through the handler families. The next one reuses it: keep nothing of it.</summary>
[NotReplaceable]
public sealed class ProtocolStruct
{
    ReadOnlyMemory<byte> body;
    MsgHead? envelope;

    public ProtocolStruct() { }

    /// <summary>A message that no connection has just received, such as a recorded one. Its body is plain.</summary>
    public ProtocolStruct(MsgHead head)
    {
        Set(head.Id, head.Seed, head.Data.Memory, head.CalculateSize());
        envelope = head;
    }

    public uint protoId { get; private set; }

    /// <summary>The length of the whole envelope.</summary>
    public int size { get; private set; }

    public int Seed { get; private set; }

    /// <summary>The message itself, deciphered.</summary>
    public ReadOnlySpan<byte> Body => body.Span;

    /// <summary>The same as a message object, made when somebody asks for it; its data is deciphered.</summary>
    public MsgHead head => envelope ??= new MsgHead { Id = protoId, Seed = Seed, Data = ByteString.CopyFrom(body.Span) };

    internal void Set(uint id, int seed, ReadOnlyMemory<byte> plainBody, int envelopeSize)
    {
        protoId = id;
        Seed = seed;
        body = plainBody;
        size = envelopeSize;
        envelope = null;
    }
}

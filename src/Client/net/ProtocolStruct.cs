using Google.Protobuf;

namespace Game;

/// <summary>A received message. The next one reuses this object and its body, so don't keep references to them.</summary>
[NotReplaceable]
public sealed class ProtocolStruct
{
    ReadOnlyMemory<byte> body;
    MsgHead? envelope;

    public ProtocolStruct() { }

    /// <summary>For messages that don't come from a connection, such as recorded ones. Their bodies aren't encrypted.</summary>
    public ProtocolStruct(MsgHead head)
    {
        Set(head.Id, head.Seed, head.Data.Memory, head.CalculateSize());
        envelope = head;
    }

    public uint protoId { get; private set; }

    /// <summary>The length of the message with its envelope.</summary>
    public int size { get; private set; }

    public int Seed { get; private set; }

    /// <summary>The decrypted message.</summary>
    public ReadOnlySpan<byte> Body => body.Span;

    /// <summary>The envelope with the decrypted message. Allocated on first use.</summary>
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

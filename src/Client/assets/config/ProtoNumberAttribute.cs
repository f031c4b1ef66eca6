namespace Game;

/// <summary>Puts a public field into the protobuf form of its class, under that field number.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ProtoNumberAttribute(int number) : Attribute
{
    public int Number { get; } = number;
}

namespace Game;

/// <summary>Includes a public field in the protobuf form of its class, with this field number.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ProtoNumberAttribute(int number) : Attribute
{
    public int Number { get; } = number;
}

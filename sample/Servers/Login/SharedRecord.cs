namespace Servers;

/// <summary>What all roles of an account in a realm have in common. It outlives them.</summary>
public sealed record SharedRecord : RecordWithParts
{
    public required string Account { get; init; }
}

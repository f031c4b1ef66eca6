namespace Servers;

/// <summary>What all characters of an account in a realm share. It stays when they are deleted.</summary>
public sealed record SharedRecord : RecordWithParts
{
    public required string Account { get; init; }
}

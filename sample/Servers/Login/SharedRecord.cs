namespace Servers;

/// <summary>The data that all characters of an account share in a realm. It is kept when characters are deleted.</summary>
public sealed record SharedRecord : RecordWithParts
{
    public required string Account { get; init; }
}

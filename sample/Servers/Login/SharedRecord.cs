using System.Text.Json.Serialization;

namespace Servers;

/// <summary>What all roles of an account in a realm have in common. It outlives them.</summary>
public sealed record SharedRecord : RecordWithParts
{
    public required string Account { get; init; }

    /// <summary>It has to be kept with the next role of the account that is.</summary>
    [JsonIgnore]
    public bool IsChanged { get; set; }
}

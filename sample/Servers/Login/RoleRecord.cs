using System.Numerics;
using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>Somebody to play as, where they were last, and what else subjects keep of them.</summary>
public sealed record RoleRecord : RecordWithParts
{
    public required string Account { get; init; }

    /// <summary>What everybody may know: name, looks, level.</summary>
    public required Role_Base_Info Card { get; init; }

    public required string Room { get; set; }

    /// <summary>Hundredths of a step from the middle of the map.</summary>
    public int X { get; set; }

    public int Z { get; set; }

    [JsonIgnore]
    internal ComparedName ComparedName => field ??= new ComparedName(Card.Name);

    /// <summary>What is drawn around the portrait; 0: nothing.</summary>
    public int HeadFrame { get; set; }

    /// <summary>None before a room has seen the role.</summary>
    [JsonIgnore]
    internal Bearing? Bearing { get; set; }

    /// <summary>In a file of its own.</summary>
    [JsonIgnore]
    public SharedRecord Shared { get; internal set; } = null!;

    internal void Put(Vector2 place) => (X, Z) = ((int)(place.X * 100), (int)(place.Y * 100));
}

using System.Numerics;
using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>A character: where it was last, and what each <see cref="RoomSystem"/> saves about it.</summary>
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
    internal CharacterStatus? Status { get; set; }

    /// <summary>A record of its own.</summary>
    [JsonIgnore]
    public SharedRecord Shared { get; internal set; } = null!;

    internal void SetPosition(Vector2 place) => (X, Z) = ((int)(place.X * 100), (int)(place.Y * 100));
}

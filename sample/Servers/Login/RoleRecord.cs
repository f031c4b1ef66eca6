using System.Numerics;
using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>A character: its last position, and what each <see cref="RoomSystem"/> saves about it.</summary>
public sealed record RoleRecord : RecordWithParts
{
    public required string Account { get; init; }

    /// <summary>What all players may know: name, appearance, level.</summary>
    public required Role_Base_Info Card { get; init; }

    public required string Room { get; set; }

    /// <summary>Hundredths of a unit from the middle of the map.</summary>
    public int X { get; set; }

    public int Z { get; set; }

    /// <summary>The frame around the portrait; 0 if there is none.</summary>
    public int HeadFrame { get; set; }

    /// <summary>Null until the character enters a room.</summary>
    [JsonIgnore]
    internal CharacterStatus? Status { get; set; }

    /// <summary>The data that all characters of the account share. Saved separately.</summary>
    [JsonIgnore]
    public SharedRecord Shared { get; internal set; } = null!;

    internal void SetPosition(Vector2 position) => (X, Z) = ((int)(position.X * 100), (int)(position.Y * 100));
}

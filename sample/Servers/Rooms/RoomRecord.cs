namespace Servers;

/// <summary>The saved state of a room.</summary>
public sealed record RoomRecord : RecordWithParts
{
    /// <summary>The room's own time at the last save, see <see cref="Room.Now"/>. It stands still while the room is empty.</summary>
    public double Seconds { get; set; }

    /// <summary>The world's time at the last save: seconds, not days, since its first morning. It passes while anybody is online.</summary>
    public double Days { get; set; }
}

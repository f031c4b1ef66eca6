namespace Servers;

/// <summary>The saved state of a room.</summary>
public sealed record RoomRecord : RecordWithParts
{
    /// <summary>See <see cref="Room.Now"/>.</summary>
    public double Seconds { get; set; }

    /// <summary>The world's time at the last save.</summary>
    public double Days { get; set; }
}

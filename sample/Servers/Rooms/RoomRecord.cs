namespace Servers;

/// <summary>What has become of a room, for those who come back to it.</summary>
public sealed record RoomRecord : Kept
{
    /// <summary>Since the first morning. The first players arrive as the evening begins.</summary>
    public double Seconds { get; set; } = 465;
}

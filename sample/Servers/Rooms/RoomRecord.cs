namespace Servers;

/// <summary>What has become of a room, for those who come back to it.</summary>
public sealed record RoomRecord : RecordWithParts
{
    /// <summary>Since the first morning.</summary>
    public double Seconds { get; set; }
}

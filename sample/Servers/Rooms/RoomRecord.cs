namespace Servers;

/// <summary>What has become of a room, for those who come back to it.</summary>
public sealed record RoomRecord : RecordWithParts
{
    /// <summary>Since the first morning.</summary>
    public double Seconds { get; set; }

    /// <summary>The time of the world, when this was kept.</summary>
    public double Days { get; set; }
}

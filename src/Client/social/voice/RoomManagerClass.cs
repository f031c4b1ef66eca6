namespace Game;

/// <summary>What somebody in a voice room wanted of somebody's microphone or loudspeaker, as JSON: the names are the keys.</summary>
[ForScripts]
public sealed record RoomManagerClass
{
    public string? SenderID { get; set; }

    public string? ReceiverID { get; set; }

    public string? UUID { get; set; }

    /// <summary>Of <see cref="IXQFRoomManagement"/>.</summary>
    public int OperateType { get; set; }

    /// <summary>On or off: as it was wanted, or as it is when somebody only asked.</summary>
    public bool OperateValue { get; set; }

    /// <summary>0: it went well.</summary>
    public int Result { get; set; }
}

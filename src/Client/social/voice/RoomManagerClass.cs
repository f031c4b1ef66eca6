namespace Game;

/// <summary>A request for a member's microphone or speaker. The properties are named like the keys of the service's JSON.</summary>
[ForScripts]
public sealed record RoomManagerClass
{
    public string? SenderID { get; set; }

    public string? ReceiverID { get; set; }

    public string? UUID { get; set; }

    /// <summary>An <see cref="IXQFRoomManagement"/>.</summary>
    public int OperateType { get; set; }

    /// <summary>The requested state, or the current one in response to a query.</summary>
    public bool OperateValue { get; set; }

    /// <summary>0 for success.</summary>
    public int Result { get; set; }
}

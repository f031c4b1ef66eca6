namespace Game;

/// <summary>Somebody in a voice room has switched a microphone or loudspeaker, as the voice service reports it.</summary>
[ForScripts]
public sealed class RoomManagerClass
{
    public string? SenderID { get; set; }

    public string? ReceiverID { get; set; }

    public string? UUID { get; set; }

    public int OperateType { get; set; }

    public bool OperateValue { get; set; }

    public int Result { get; set; }
}

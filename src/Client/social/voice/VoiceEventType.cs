namespace Game;

/// <summary>The types of events that <see cref="IXQFContext.onEventCallBack"/> reports.</summary>
public static class VoiceEventType
{
    /// <summary>Carries a <see cref="UserClass"/>.</summary>
    public const int Users = 7;

    /// <summary>Carries an <see cref="AudioStreamNumber"/>.</summary>
    public const int Streams = 8;

    /// <summary>The subtype is an <see cref="IXQFRoomManagement"/>. Carries a <see cref="RoomManagerClass"/>.</summary>
    public const int Management = 6000;
}

/// <summary>Requests for another member's devices.</summary>
[ForScripts]
public enum IXQFRoomManagement
{
    IXQF_ROOM_MANAGEMENT_CAPTURE_OP,
    IXQF_ROOM_MANAGEMENT_PLAY_OP,
    IXQF_ROOM_MANAGEMENT_AUDIO_SEND_OP,
    IXQF_ROOM_MANAGEMENT_AUDIO_REC_OP,
    IXQF_ROOM_MANAGEMENT_MIC_OP,
    IXQF_ROOM_MANAGEMENT_SPEAKER_OP,
    IXQF_ROOM_MANAGEMENT_GET_MIC_STATE,
    IXQF_ROOM_MANAGEMENT_GET_SPEAKER_STATE,
    IXQF_ROOM_MANAGERMENT_FOBIN_OP,
}

// The property names of these records are the keys of the service's JSON.

/// <summary>The number of members of a room, by how they are connected.</summary>
[ForScripts]
public sealed record UserClass(int AllUser, int AccUser, int ProxyUser);

/// <summary>The number of members who speak.</summary>
[ForScripts]
public sealed record AudioStreamNumber(int AudioStreams);

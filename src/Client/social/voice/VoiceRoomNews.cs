namespace Game;

/// <summary>What <see cref="IXQFContext.onEventCallBack"/> is about.</summary>
public static class VoiceRoomNews
{
    /// <summary>With a <see cref="UserClass"/>.</summary>
    public const int Users = 7;

    /// <summary>With an <see cref="AudioStreamNumber"/>.</summary>
    public const int Streams = 8;

    /// <summary>Of a kind of <see cref="IXQFRoomManagement"/>, with a <see cref="RoomManagerClass"/>.</summary>
    public const int Management = 6000;
}

/// <summary>What somebody wants of the devices of somebody else.</summary>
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

// These travel as JSON: the names are the keys.

/// <summary>How many are in a room, and how they have come there.</summary>
[ForScripts]
public sealed record UserClass(int AllUser, int AccUser, int ProxyUser);

/// <summary>How many are heard in a room.</summary>
[ForScripts]
public sealed record AudioStreamNumber(int AudioStreams);

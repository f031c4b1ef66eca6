namespace Game;

/// <summary>What a member of a voice room has done.</summary>
[ForScripts]
public enum VoiceActivity
{
    Joined = 1,
    Left = 2,
    Speaking = 5,
    Silent = 6,
}

/// <summary>Low delay or high quality.</summary>
public enum IXQFRoomType
{
    IXQF_ROOM_TYPE_FLUENCY = 1,
    IXQF_ROOM_TYPE_STANDARD,
    IXQF_ROOM_TYPE_HIGHQUALITY,
}

/// <summary>Whether the game may use the microphone.</summary>
public enum IXQF_RECORD_PERMISSION
{
    IXQF_PERMISSION_GRANTED,
    IXQF_PERMISSION_Denied,
    IXQF_PERMISSION_NotDetermined,
    IXQF_PERMISSION_ERROR,
}

/// <summary>
/// A service for voice rooms and voice messages. Results are 0 for success. All events are raised by <see cref="Poll"/>.
/// </summary>
public interface IXQFContext
{
    event Action<int, string>? OnEnterRoomCompleteEvent;

    event Action? OnExitRoomCompleteEvent;

    event Action<int, string>? OnRoomDisconnectEvent;

    /// <summary>Carries the ids of the users.</summary>
    event Action<VoiceActivity, string[]>? OnEndpointsUpdateInfoEvent;

    /// <summary>Carries one of <see cref="VoiceEventType"/>, a subtype and a JSON text.</summary>
    event Action<int, int, string>? onEventCallBack;

    /// <summary>The current service.</summary>
    static IXQFContext GetInstance() => OVTManager.Context;

    /// <summary>Logs a user in. The previous user is logged out.</summary>
    int Init(string sdkAppID, string openID);

    int Uninit();

    /// <summary>Called in each frame.</summary>
    int Poll();

    /// <summary>Mutes the player while the game is in the background.</summary>
    int Pause();

    int Resume();

    /// <summary>The player's region in the world.</summary>
    void SetRegion(string region);

    /// <param name="folder">For the service's own log.</param>
    int SetLogPath(string folder);

    void SetAppVersion(string version);

    IXQF_RECORD_PERMISSION CheckMicPermission();

    /// <param name="authBuffer">See <see cref="UserConfig.GetAuthBuffer"/>.</param>
    int EnterRoom(string roomID, IXQFRoomType roomType, byte[] authBuffer);

    int ExitRoom();

    bool IsRoomEntered();

    IXQFAudioCtrl GetAudioCtrl();

    IXQFRoomManager GetRoomManager();

    IXQFPTT GetPttCtrl();
}

/// <summary>
/// The player's microphone and speaker in a room. For each, the device and the connection can be switched separately. A volume of
/// 100 leaves a voice unchanged. Sound levels are up to 100.
/// </summary>
public interface IXQFAudioCtrl
{
    int EnableMic(bool enabled);

    int EnableSpeaker(bool enabled);

    bool GetMicState();

    bool GetSpeakerState();

    int EnableAudioCaptureDevice(bool enabled);

    int EnableAudioPlayDevice(bool enabled);

    int EnableAudioSend(bool enabled);

    int EnableAudioRecv(bool enabled);

    bool IsAudioCaptureDeviceEnabled();

    bool IsAudioPlayDeviceEnabled();

    bool IsAudioSendEnabled();

    bool IsAudioRecvEnabled();

    int SetMicVolume(int volume);

    int GetMicVolume();

    /// <returns>The player's sound level.</returns>
    int GetMicLevel();

    int SetSpeakerVolume(int volume);

    int GetSpeakerVolume();

    /// <returns>The sound level of the loudest member.</returns>
    int GetSpeakerLevel();

    int SetSpeakerVolumeByOpenID(string openID, int volume);

    int GetSpeakerVolumeByOpenID(string openID);

    /// <returns>A member's sound level.</returns>
    int GetVolumeById(string openID);

    /// <summary>Lets players hear themselves, to test the microphone.</summary>
    int EnableLoopBack(bool enabled);

    /// <summary>Mutes a member.</summary>
    int AddAudioBlackList(string openID);

    int RemoveAudioBlackList(string openID);
}

/// <summary>
/// Switches the microphone and speaker of another member. Both players receive the result as <see cref="VoiceEventType.Management"/>.
/// </summary>
public interface IXQFRoomManager
{
    int EnableMic(bool enabled, string receiverID);

    int EnableSpeaker(bool enabled, string receiverID);

    int EnableAudioCaptureDevice(bool enabled, string receiverID);

    int EnableAudioPlayDevice(bool enabled, string receiverID);

    int EnableAudioSend(bool enabled, string receiverID);

    int EnableAudioRecv(bool enabled, string receiverID);

    /// <summary>Blocks both the microphone and the speaker.</summary>
    int ForbidUserOperation(bool enabled, string receiverID);

    int GetMicState(string receiverID);

    int GetSpeakerState(string receiverID);
}

/// <summary>Recorded messages.</summary>
public interface IXQFPTT
{
    /// <summary>Carries the result and the file.</summary>
    event Action<int, string>? OnRecordFileComplete;

    /// <summary>Carries the result, the file and its id at the service.</summary>
    event Action<int, string, string>? OnUploadFileComplete;

    /// <inheritdoc cref="OnUploadFileComplete"/>
    event Action<int, string, string>? OnDownloadFileComplete;

    /// <summary>Carries the result and the file.</summary>
    event Action<int, string>? OnPlayFileComplete;

    /// <summary>Carries the result, the file's id and the transcription.</summary>
    event Action<int, string, string>? OnSpeechToTextComplete;

    /// <summary>Carries the result, the file's id, the file and the transcription.</summary>
    event Action<int, string, string, string>? OnStreamingSpeechComplete;

    /// <summary>Must be called before recording.</summary>
    /// <param name="authBuffer">From <see cref="UserConfig.GetAuthBuffer"/>, without a room.</param>
    int ApplyPTTAuthbuffer(byte[] authBuffer);

    int SetMaxMessageLength(int milliseconds);

    int StartRecording(string filePath);

    /// <summary>The service uploads and transcribes the recording automatically.</summary>
    int StartRecordingWithStreamingRecognition(string filePath, string speechLanguage);

    int StopRecording();

    /// <summary>Raises no event.</summary>
    int CancelRecording();

    int PauseRecording();

    int ResumeRecording();

    int UploadRecordedFile(string filePath);

    int DownloadRecordedFile(string fileID, string downloadFilePath);

    int PlayRecordedFile(string filePath);

    int StopPlayFile();

    int SpeechToText(string fileID, string speechLanguage);

    /// <summary>In milliseconds; 0 if the file can't be played.</summary>
    int GetVoiceFileDuration(string filePath);

    /// <summary>In bytes; 0 if there is no file.</summary>
    int GetFileSize(string filePath);

    /// <inheritdoc cref="IXQFAudioCtrl"/>
    int SetMicVolume(int volume);

    int GetMicVolume();

    /// <inheritdoc cref="IXQFAudioCtrl"/>
    int SetSpeakerVolume(int volume);

    int GetSpeakerVolume();

    /// <returns>The player's sound level while recording, up to 100.</returns>
    int GetMicLevel();

    /// <returns>The sound level of the playing message, up to 100.</returns>
    int GetSpeakerLevel();
}

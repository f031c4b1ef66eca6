namespace Game;

/// <summary>Who came, went, began to speak or stopped.</summary>
[ForScripts]
public enum VoiceNews
{
    Came = 1,
    Went = 2,
    Speaks = 5,
    IsSilent = 6,
}

/// <summary>What matters most in a room: voices that come quickly, or that sound well.</summary>
public enum IXQFRoomType
{
    IXQF_ROOM_TYPE_FLUENCY = 1,
    IXQF_ROOM_TYPE_STANDARD,
    IXQF_ROOM_TYPE_HIGHQUALITY,
}

/// <summary>Whether the player lets the game hear him.</summary>
public enum IXQF_RECORD_PERMISSION
{
    IXQF_PERMISSION_GRANTED,
    IXQF_PERMISSION_Denied,
    IXQF_PERMISSION_NotDetermined,
    IXQF_PERMISSION_ERROR,
}

/// <summary>
/// A service that carries voices: live in rooms, and recorded as messages. Whatever takes time is answered later, while
/// <see cref="Poll"/> runs. Results are 0 when all went well.
/// </summary>
public interface IXQFContext
{
    event Action<int, string>? OnEnterRoomCompleteEvent;

    event Action? OnExitRoomCompleteEvent;

    event Action<int, string>? OnRoomDisconnectEvent;

    /// <summary>With the users whom it concerns.</summary>
    event Action<VoiceNews, string[]>? OnEndpointsUpdateInfoEvent;

    /// <summary>Other news of the room: what about, of <see cref="VoiceRoomNews"/>, which of its kind, and a JSON text.</summary>
    event Action<int, int, string>? onEventCallBack;

    /// <summary>Whatever carries the voices at the moment.</summary>
    static IXQFContext GetInstance() => OVTManager.Context;

    /// <summary>The same user again changes nothing; another one takes his place.</summary>
    int Init(string sdkAppID, string openID);

    int Uninit();

    /// <summary>Each frame.</summary>
    int Poll();

    /// <summary>The player is elsewhere: what he says isn't for others.</summary>
    int Pause();

    int Resume();

    /// <summary>Where in the world the service is to be near.</summary>
    void SetRegion(string region);

    /// <param name="folder">For what the service writes down about itself.</param>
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
/// The player's own microphone and loudspeaker in a room. Each is a device, and the way from there to the others, or back: a voice
/// needs both. Volumes are 100 when somebody is as loud as he is, levels go up to 100.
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

    /// <returns>How loud the player is.</returns>
    int GetMicLevel();

    int SetSpeakerVolume(int volume);

    int GetSpeakerVolume();

    /// <returns>How loud the loudest of the others is.</returns>
    int GetSpeakerLevel();

    int SetSpeakerVolumeByOpenID(string openID, int volume);

    int GetSpeakerVolumeByOpenID(string openID);

    /// <returns>How loud somebody is.</returns>
    int GetVolumeById(string openID);

    /// <summary>The player hears himself, to try his microphone.</summary>
    int EnableLoopBack(bool enabled);

    /// <summary>From now on somebody isn't heard here.</summary>
    int AddAudioBlackList(string openID);

    int RemoveAudioBlackList(string openID);
}

/// <summary>
/// The same for the devices of somebody else in the room. Both hear what became of it as <see cref="VoiceRoomNews.Management"/>.
/// </summary>
public interface IXQFRoomManager
{
    int EnableMic(bool enabled, string receiverID);

    int EnableSpeaker(bool enabled, string receiverID);

    int EnableAudioCaptureDevice(bool enabled, string receiverID);

    int EnableAudioPlayDevice(bool enabled, string receiverID);

    int EnableAudioSend(bool enabled, string receiverID);

    int EnableAudioRecv(bool enabled, string receiverID);

    /// <summary>Microphone and loudspeaker at once.</summary>
    int ForbidUserOperation(bool enabled, string receiverID);

    int GetMicState(string receiverID);

    int GetSpeakerState(string receiverID);
}

/// <summary>Recorded messages.</summary>
public interface IXQFPTT
{
    /// <summary>A result, and the file.</summary>
    event Action<int, string>? OnRecordFileComplete;

    /// <summary>A result, the file, and by which others find it.</summary>
    event Action<int, string, string>? OnUploadFileComplete;

    /// <inheritdoc cref="OnUploadFileComplete"/>
    event Action<int, string, string>? OnDownloadFileComplete;

    /// <summary>A result, and the file.</summary>
    event Action<int, string>? OnPlayFileComplete;

    /// <summary>A result, by which others find the file, and what is said in it.</summary>
    event Action<int, string, string>? OnSpeechToTextComplete;

    /// <summary>A result, by which others find the file, the file, and what is said in it.</summary>
    event Action<int, string, string, string>? OnStreamingSpeechComplete;

    /// <summary>Nothing can be recorded before.</summary>
    /// <param name="authBuffer">See <see cref="UserConfig.GetAuthBuffer"/>; for no room.</param>
    int ApplyPTTAuthbuffer(byte[] authBuffer);

    int SetMaxMessageLength(int milliseconds);

    int StartRecording(string filePath);

    /// <summary>The recording is uploaded and written down by itself.</summary>
    int StartRecordingWithStreamingRecognition(string filePath, string speechLanguage);

    int StopRecording();

    /// <summary>Nobody hears of it.</summary>
    int CancelRecording();

    int PauseRecording();

    int ResumeRecording();

    int UploadRecordedFile(string filePath);

    int DownloadRecordedFile(string fileID, string downloadFilePath);

    int PlayRecordedFile(string filePath);

    int StopPlayFile();

    int SpeechToText(string fileID, string speechLanguage);

    /// <summary>In milliseconds; 0 when it can't be played.</summary>
    int GetVoiceFileDuration(string filePath);

    /// <summary>In bytes; 0 when there is none.</summary>
    int GetFileSize(string filePath);

    /// <inheritdoc cref="IXQFAudioCtrl"/>
    int SetMicVolume(int volume);

    int GetMicVolume();

    /// <inheritdoc cref="IXQFAudioCtrl"/>
    int SetSpeakerVolume(int volume);

    int GetSpeakerVolume();

    /// <returns>How loud the player is while he records, of 100.</returns>
    int GetMicLevel();

    /// <returns>How loud the message is that plays, of 100.</returns>
    int GetSpeakerLevel();
}

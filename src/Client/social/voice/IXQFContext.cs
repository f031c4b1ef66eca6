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

    /// <summary>The same user again changes nothing; another one takes his place.</summary>
    int Init(string sdkAppID, string openID);

    int Uninit();

    /// <summary>Each frame.</summary>
    int Poll();

    int EnterRoom(string roomID);

    int ExitRoom();

    int EnableMic(bool enabled);

    int EnableSpeaker(bool enabled);

    /// <param name="volume">100: as loud as the player speaks.</param>
    int SetMicVolume(int volume);

    /// <param name="volume">100: as loud as the others speak.</param>
    int SetSpeakerVolume(int volume);

    /// <returns>How loud the player was last, of 100.</returns>
    int GetMicLevel();

    /// <returns>How loud the others were last, of 100.</returns>
    int GetSpeakerLevel();

    /// <summary>From now on somebody isn't heard here.</summary>
    int AddAudioBlackList(string openID);

    int RemoveAudioBlackList(string openID);

    int SetMaxMessageLength(int milliseconds);

    int StartRecording(string filePath);

    /// <summary>The recording is uploaded and written down by itself.</summary>
    int StartRecordingWithStreamingRecognition(string filePath, string speechLanguage);

    int StopRecording();

    int UploadRecordedFile(string filePath);

    int DownloadRecordedFile(string fileID, string downloadFilePath);

    int PlayRecordedFile(string filePath);

    int StopPlayFile();

    int SpeechToText(string fileID, string speechLanguage);

    /// <summary>In milliseconds; 0 when it can't be played.</summary>
    int GetVoiceFileDuration(string filePath);
}

using Engine;

namespace Game;

/// <summary>Records, uploads, downloads and plays voice messages. Each message holds its own progress.</summary>
[ForScripts]
public sealed class OfflineVoiceManager : Singleton<OfflineVoiceManager>
{
    const int DefaultMaxLength = 30_000;

    /// <summary>In milliseconds, for scripts.</summary>
    public const int MAX_TIME = 60_000;

    /// <summary>For scripts that let players choose their spoken language.</summary>
    public static int CurrentLanguage { get; set; } = 1;

    /// <summary>The languages that the service can transcribe.</summary>
    static readonly Dictionary<GameLanguage, string> supportLanguageDic = new()
    {
        [GameLanguage.chinese_s] = "cmn-Hans-CN",
        [GameLanguage.chinese_t] = "cmn-Hant-TW",
        [GameLanguage.english] = "en-GB",
        [GameLanguage.korean] = "ko-KR",
    };

    static readonly TimeSpan maxAge = TimeSpan.FromDays(1);

    static readonly string folder = Path.Combine(Folders.Persistent, "voices");

    /// <summary>Pending requests, by the file or message id in the service's response.</summary>
    readonly Dictionary<(VoiceParse Step, string Name), OVTMessageData> pendingRequests = [];

    /// <summary>Messages that are waiting to be played.</summary>
    readonly Queue<OVTMessageData> messageDatas = [];
    OVTMessageData? currentPlayData;
    bool isListening;

    public bool IsPlaying => currentPlayData?.playState == PlayState.IsPlaying;

    static IXQFPTT Service => IXQFContext.GetInstance().GetPttCtrl();

    /// <summary>
    /// Called when the service has started. Scripts may call it again, for longer messages or after <see
    /// cref="DestoryOffLineVioceData"/>.
    /// </summary>
    /// <param name="maxLength">In milliseconds.</param>
    public void InitOffLineVioceData(int maxLength = DefaultMaxLength)
    {
        Service.SetMaxMessageLength(maxLength);
        DestoryOffLineVioceData();
        Service.OnStreamingSpeechComplete += OnStreamingRecComplete;
        if (isListening)
            return;
        isListening = true;
        AddListeners();
    }

    /// <summary>Ignores the results of streamed recordings from now on.</summary>
    public void DestoryOffLineVioceData() => Service.OnStreamingSpeechComplete -= OnStreamingRecComplete;

    /// <summary>Also deletes old files.</summary>
    void AddListeners()
    {
        Directory.CreateDirectory(folder);
        Task.Run(static () => SafeFile.DeleteOld(folder, maxAge));
        Service.OnRecordFileComplete += (code, file) =>
        {
            if (CompleteRequest(VoiceParse.Record, file, code) is not { } message)
                return;
            message.fileLocalPath = file;
            OnUpload(message);
        };
        Service.OnUploadFileComplete += (code, file, id) =>
        {
            if (CompleteRequest(VoiceParse.Upload, file, code) is not { } message)
                return;
            message.serverFileId = id;
            OnDownLoad(message);
        };
        Service.OnDownloadFileComplete += (code, file, _) =>
        {
            if (CompleteRequest(VoiceParse.Download, file, code) is { } message)
            {
                message.downLocalPath = file;
                GetFileLength(message);
                ConvertFromVoiceToTxt(message);
            }
            GameEvents.OnMessagDownloadEndNotify.Raise(code);
        };
        Service.OnSpeechToTextComplete += (code, id, text) =>
        {
            CompleteRequest(VoiceParse.SpeechTxt, id, code)?.transTxt = text;
            GameEvents.OnMessageResultNotify.Raise(code == 0 ? text : "");
        };
        Service.OnPlayFileComplete += (code, _) => EndPlaying(code);
    }

    /// <summary>A streamed recording has ended.</summary>
    public void OnStreamingRecComplete(int code, string id, string file, string text)
    {
        if (CompleteRequest(VoiceParse.Record, file, code) is { } message)
        {
            (message.fileLocalPath, message.serverFileId, message.transTxt) = (file, id, text);
            GetFileLength(message);
        }
        GameEvents.OnMessageResultNotify.Raise(code);
    }

    /// <returns>Empty if the service can't transcribe the player's language.</returns>
    public string GetCurLanguageSign() => supportLanguageDic.GetValueOrDefault(LanguageManager.Instance.CurLanguage, "");

    /// <summary>Records until <see cref="OnStop"/>. The upload follows automatically.</summary>
    public void OnRecord(OVTMessageData message)
    {
        string file = NewFile();
        AddRequest(VoiceParse.Record, file, message, Service.StartRecording(file));
    }

    /// <summary>Records until <see cref="OnStop"/>, and uploads the message while recording.</summary>
    public void OnStreamingRecord(OVTMessageData message)
    {
        string file = NewFile();
        if (Service.StartRecordingWithStreamingRecognition(file, GetCurLanguageSign()) == 0)
        {
            AddRequest(VoiceParse.Record, file, message, 0);
            return;
        }
        message.state = MessageState.Failed;
        ShowWarningText("录制失败:流式正在录制中"); // "Recording failed: another recording is in progress"
        GameEvents.OnMessageResultNotify.Raise(-1);
    }

    public void OnStop()
    {
        ShowWarningText("结束录制"); // "End of the recording"
        Service.StopRecording();
    }

    /// <summary>Discards the recording of a message.</summary>
    public void OnCancel(OVTMessageData message)
    {
        Service.CancelRecording();
        foreach (var (request, pending) in pendingRequests)
        {
            if (pending == message)
                pendingRequests.Remove(request);
        }
    }

    public void OnUpload(OVTMessageData message)
    {
        if (message.fileLocalPath.Length == 0)
            ShowWarningText("请先录制再上传"); // "Record before uploading"
        AddRequest(VoiceParse.Upload, message.fileLocalPath, message, Service.UploadRecordedFile(message.fileLocalPath));
    }

    public void OnDownLoad(OVTMessageData message)
    {
        if (message.serverFileId.Length == 0)
            ShowWarningText("请先录制上传获取url"); // "Record and upload first, to get the address"
        string file = NewFile();
        AddRequest(VoiceParse.Download, file, message, Service.DownloadRecordedFile(message.serverFileId, file));
    }

    public void GetFileLength(OVTMessageData message)
    {
        message.time = Service.GetVoiceFileDuration(message.downLocalPath.Length > 0 ? message.downLocalPath : message.fileLocalPath);
        GameEvents.OnMessageGetLengthNotify.Raise(message);
    }

    public void ConvertFromVoiceToTxt(OVTMessageData message)
    {
        string language = GetCurLanguageSign();
        if (message.serverFileId.Length == 0)
            ShowWarningText("请先下载音频再转文本"); // "Download before transcribing"
        else if (language.Length == 0)
            Log.Info("不支持当前语言翻译"); // "This language can't be transcribed". The message can still be played.
        else
            AddRequest(VoiceParse.SpeechTxt, message.serverFileId, message, Service.SpeechToText(message.serverFileId, language));
    }

    /// <summary>Plays a message after stopping the one that is playing. If the message itself is playing, it only stops.</summary>
    public void OnPlay(OVTMessageData message)
    {
        if (message.downLocalPath.Length == 0)
        {
            ShowWarningText("请先下载音频再播放"); // "Download before playing"
            return;
        }
        if (message != currentPlayData)
        {
            message.playState = PlayState.Waiting;
            messageDatas.Enqueue(message);
        }
        if (currentPlayData == null)
            Play();
        else
            Service.StopPlayFile();
    }

    /// <summary>Logs the sound levels of the player and the playing message.</summary>
    public void LevelTrackTimer() =>
        ShowWarningText($"Level: Recording:{Service.GetMicLevel()}, Playing:{Service.GetSpeakerLevel()}");

    public void ShowWarningText(string text) => GameEvents.OnMessagePanelLogNotify.Raise(text);

    static string NewFile() => Path.Combine(folder, Guid.NewGuid() + ".wav");

    /// <param name="code">The voice service's error code.</param>
    static ErrorInfoCode ErrorOf(VoiceParse step, int code) => (step, code) switch
    {
        (VoiceParse.Play, _) => ErrorInfoCode.PlayError,
        (_, 4102) => ErrorInfoCode.MicPermission,
        (_, 4098) when IXQFContext.GetInstance().CheckMicPermission() != IXQF_RECORD_PERMISSION.IXQF_PERMISSION_GRANTED =>
            ErrorInfoCode.MicPermission,
        (_, 4103) => ErrorInfoCode.ToShort,
        (_, 8193) => ErrorInfoCode.LocalPath,
        (_, 12289) => ErrorInfoCode.DownloadPath,
        (_, >= 8196 and <= 8198) when !OVTManager.Instance.Auth => ErrorInfoCode.InitFailed,
        (_, (>= 8195 and <= 8198) or (>= 12293 and <= 12295) or 32770) => ErrorInfoCode.Network,
        _ => ErrorInfoCode.InitFailed,
    };

    static void Fail(OVTMessageData message, VoiceParse step, int code)
    {
        (message.voiceParse, message.state, message.errorCode) = (step, MessageState.Failed, ErrorOf(step, code));
        GameEvents.OnMessagErrorNotify.Raise(code);
    }

    /// <param name="result">The service's answer to the request: 0 if it has started the step, otherwise an error code.</param>
    void AddRequest(VoiceParse step, string name, OVTMessageData message, int result)
    {
        message.state = MessageState.Running;
        if (result == 0)
            pendingRequests[(step, name)] = message;
        else
            Fail(message, step, result);
    }

    /// <returns>The message that the response is about; null if the step has failed.</returns>
    OVTMessageData? CompleteRequest(VoiceParse step, string name, int code)
    {
        if (!pendingRequests.Remove((step, name), out var message))
            return null;
        if (code != 0)
        {
            Fail(message, step, code);
            return null;
        }
        (message.voiceParse, message.state) = (step, MessageState.Success);
        return message;
    }

    /// <summary>Plays the next waiting message, unless one is playing.</summary>
    public void Play()
    {
        if (IsPlaying || !messageDatas.TryDequeue(out currentPlayData))
            return;
        currentPlayData.playState = PlayState.IsPlaying;
        GameEvents.OnMessagePlayingNotify.Raise(0);
        Service.PlayRecordedFile(currentPlayData.downLocalPath);
    }

    void EndPlaying(int code)
    {
        if (currentPlayData is not { } message)
            return;
        message.playState = PlayState.End;
        if (code != 0)
            Fail(message, VoiceParse.Play, code);
        GameEvents.OnMessagePlayEndNotify.Raise(code);
        Play();
    }
}

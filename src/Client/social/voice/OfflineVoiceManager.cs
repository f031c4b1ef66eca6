using Engine;

namespace Game;

/// <summary>
/// Voice messages: recorded, handed to the service that carries them, fetched from there and played, one after the other. Each
/// message says itself how far it is.
/// </summary>
[ForScripts]
public sealed class OfflineVoiceManager : Singleton<OfflineVoiceManager>
{
    const int LongestMessage = 30_000;

    /// <summary>In milliseconds; for scripts that count down themselves.</summary>
    public const int MAX_TIME = 60_000;

    /// <summary>For scripts that let players choose in which language they speak.</summary>
    public static int CurrentLanguage { get; set; } = 1;

    /// <summary>The languages that the service writes down.</summary>
    static readonly Dictionary<GameLanguage, string> supportLanguageDic = new()
    {
        [GameLanguage.chinese_s] = "cmn-Hans-CN",
        [GameLanguage.chinese_t] = "cmn-Hant-TW",
        [GameLanguage.english] = "en-GB",
        [GameLanguage.korean] = "ko-KR",
    };

    static readonly TimeSpan keeps = TimeSpan.FromDays(1);

    static readonly string folder = Path.Combine(Folders.Persistent, "voices");

    /// <summary>What the service is at, by what its answers name: a file, or a message's id.</summary>
    readonly Dictionary<(VoiceParse Step, string Name), OVTMessageData> asked = [];

    readonly Queue<OVTMessageData> messageDatas = [];
    OVTMessageData? currentPlayData;
    bool listens;

    public bool IsPlaying => currentPlayData?.playState == PlayState.IsPlaying;

    static IXQFPTT Service => IXQFContext.GetInstance().GetPttCtrl();

    /// <summary>The service is there. Scripts may call it again, for longer messages or after <see cref="DestoryOffLineVioceData"/>.</summary>
    /// <param name="longest">In milliseconds.</param>
    public void InitOffLineVioceData(int longest = LongestMessage)
    {
        Service.SetMaxMessageLength(longest);
        DestoryOffLineVioceData();
        Service.OnStreamingSpeechComplete += OnStreamingRecComplete;
        if (listens)
            return;
        listens = true;
        Listen();
    }

    /// <summary>What the service gets while it is spoken is lost from now on.</summary>
    public void DestoryOffLineVioceData() => Service.OnStreamingSpeechComplete -= OnStreamingRecComplete;

    /// <summary>What games have recorded and fetched long ago is needed no longer.</summary>
    void Listen()
    {
        Directory.CreateDirectory(folder);
        Task.Run(static () => ForgetOldMessages(folder, keeps));
        Service.OnRecordFileComplete += (code, file) =>
        {
            if (Take(VoiceParse.Record, file, code) is not { } message)
                return;
            message.fileLocalPath = file;
            OnUpload(message);
        };
        Service.OnUploadFileComplete += (code, file, id) =>
        {
            if (Take(VoiceParse.Upload, file, code) is not { } message)
                return;
            message.serverFileId = id;
            OnDownLoad(message);
        };
        Service.OnDownloadFileComplete += (code, file, _) =>
        {
            if (Take(VoiceParse.Download, file, code) is { } message)
            {
                message.downLocalPath = file;
                GetFileLength(message);
                ConvertFromVoiceToTxt(message);
            }
            GameEvents.OnMessagDownloadEndNotify.Raise(code);
        };
        Service.OnSpeechToTextComplete += (code, id, text) =>
        {
            Take(VoiceParse.SpeechTxt, id, code)?.transTxt = text;
            GameEvents.OnMessageResultNotify.Raise(code == 0 ? text : "");
        };
        Service.OnPlayFileComplete += (code, _) => EndPlaying(code);
    }

    /// <summary>Something spoken is with the service, which knows it by an id.</summary>
    public void OnStreamingRecComplete(int code, string id, string file, string text)
    {
        if (Take(VoiceParse.Record, file, code) is { } message)
        {
            (message.fileLocalPath, message.serverFileId, message.transTxt) = (file, id, text);
            GetFileLength(message);
        }
        GameEvents.OnMessageResultNotify.Raise(code);
    }

    /// <returns>Empty when the service doesn't know the player's language.</returns>
    public string GetCurLanguageSign() => supportLanguageDic.GetValueOrDefault(LanguageManager.Instance.CurLanguage, "");

    /// <summary>Until <see cref="OnStop"/>. Then everything else follows by itself.</summary>
    public void OnRecord(OVTMessageData message)
    {
        string file = NewFile();
        Ask(VoiceParse.Record, file, message, Service.StartRecording(file));
    }

    /// <summary>The same, but the service gets it while it is spoken.</summary>
    public void OnStreamingRecord(OVTMessageData message)
    {
        string file = NewFile();
        Ask(VoiceParse.Record, file, message, Service.StartRecordingWithStreamingRecognition(file, GetCurLanguageSign()));
    }

    public void OnStop()
    {
        ShowWarningText("结束录制");
        Service.StopRecording();
    }

    public void OnUpload(OVTMessageData message)
    {
        if (message.fileLocalPath.Length == 0)
            ShowWarningText("请先录制再上传");
        Ask(VoiceParse.Upload, message.fileLocalPath, message, Service.UploadRecordedFile(message.fileLocalPath));
    }

    public void OnDownLoad(OVTMessageData message)
    {
        if (message.serverFileId.Length == 0)
            ShowWarningText("请先录制上传获取url");
        string file = NewFile();
        Ask(VoiceParse.Download, file, message, Service.DownloadRecordedFile(message.serverFileId, file));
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
            ShowWarningText("请先下载音频再转文本");
        else if (language.Length == 0)
            Log.Info("不支持当前语言翻译"); // Nothing is wrong: he is heard all the same.
        else
            Ask(VoiceParse.SpeechTxt, message.serverFileId, message, Service.SpeechToText(message.serverFileId, language));
    }

    /// <summary>What plays is stopped by it, whether that is this message or another one.</summary>
    public void OnPlay(OVTMessageData message)
    {
        if (message.downLocalPath.Length == 0)
        {
            ShowWarningText("请先下载音频再播放");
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

    /// <summary>Writes down how loud the player and the message that plays are at the moment.</summary>
    public void LevelTrackTimer() =>
        ShowWarningText($"Level: Recording:{Service.GetMicLevel()}, Playing:{Service.GetSpeakerLevel()}");

    public void ShowWarningText(string text) => GameEvents.OnMessagePanelLogNotify.Raise(text);

    /// <summary>Newer ones may be those of another game that runs.</summary>
    internal static void ForgetOldMessages(string folder, TimeSpan keeps)
    {
        if (!Directory.Exists(folder))
            return;
        foreach (string file in Directory.GetFiles(folder).Where(file => File.GetLastWriteTimeUtc(file) < DateTime.UtcNow - keeps))
        {
            try
            {
                File.Delete(file);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                Log.Warning($"An old voice message stays: {e.Message}"); // It may be that of another user of this machine.
            }
        }
    }

    static string NewFile() => Path.Combine(folder, Guid.NewGuid() + ".wav");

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

    /// <param name="result">0: the service has begun, and will answer.</param>
    void Ask(VoiceParse step, string name, OVTMessageData message, int result)
    {
        message.state = MessageState.Running;
        if (result == 0)
            asked[(step, name)] = message;
        else
            Fail(message, step, result);
    }

    /// <returns>The message that the service has answered about, if that went well.</returns>
    OVTMessageData? Take(VoiceParse step, string name, int code)
    {
        if (!asked.Remove((step, name), out var message))
            return null;
        if (code != 0)
        {
            Fail(message, step, code);
            return null;
        }
        (message.voiceParse, message.state) = (step, MessageState.Success);
        return message;
    }

    /// <summary>Plays the next one that waits, unless one plays already.</summary>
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

using chat.client;
using Engine;

namespace Game;

// Voice messages.
public sealed partial class ChatManager
{
    const int TooShort = 84487;
    const int RecordingFailed = 84488;

    /// <summary>
    /// Messages that are being recorded or uploaded, and the channel or partner that each is for. If the player moves to another
    /// room or team meanwhile, the channel's id changes, and the message isn't sent, because the wrong players would receive it.
    /// </summary>
    readonly List<(OVTMessageData Message, BaseChatMsg Target, string IdAtStart)> recordings = [];

    /// <summary>Messages that haven't been played automatically yet, by channel or partner.</summary>
    readonly Dictionary<string, List<OVTMessageData>> voiceChatMsgs = [];

    /// <summary>The player's latest recording.</summary>
    public OVTMessageData? messageData { get; private set; }

    /// <summary>Whether messages of the team, world, guild and private chats play automatically.</summary>
    public bool[] VoiceChatSetup { get; } = new bool[4];

    /// <summary>Whether the latest recording is sent as soon as it ends. Scripts can turn this off after each <see cref="RecordVoice"/>.</summary>
    public bool IsAutoSendVoiceMessage { get; set; }

    /// <summary>
    /// Whether the latest recording waits for a script to send it with <see cref="StopVoice"/>. It may have already reached its maximum
    /// length.
    /// </summary>
    public bool HasUnsentVoice => !IsAutoSendVoiceMessage && recordings.Exists(recording => recording.Message == messageData);

    /// <summary>Records until <see cref="StopVoice"/>.</summary>
    /// <returns>False if recording isn't possible.</returns>
    public bool RecordVoice()
    {
        CancelVoice();
        var message = new OVTMessageData();
        IsAutoSendVoiceMessage = true;
        OfflineVoiceManager.Instance.OnStreamingRecord(message);
        if (message.state == MessageState.Failed)
            return false;
        messageData = message;
        if ((CurrentNpcBaseMsg ?? CurrentBaseMsg) is { } target)
            recordings.Add((message, target, target.DisplayName));
        return true;
    }

    public void StopVoice()
    {
        OfflineVoiceManager.Instance.OnStop();
        SendRecordings(); // The recording may have already ended by itself.
    }

    /// <summary>Discards a recording that nobody has sent.</summary>
    public void CancelVoice()
    {
        if (!HasUnsentVoice)
            return;
        recordings.RemoveAll(recording => recording.Message == messageData);
        OfflineVoiceManager.Instance.OnCancel(messageData!);
    }

    public void SetVoiceSetup()
    {
        foreach (var (type, isAutomatic) in setupChannels.Zip(VoiceChatSetup))
            SetVoiceChat(type, isAutomatic);
        SetVoiceChat(ChatChannelType.Current, isAutomatic: false);
    }

    public void SetVoiceChat(ChatChannelType type, bool isAutomatic) => GetBaseChatMsgFromType(type)?.IsAcceptVoiceAutoPlay = isAutomatic;

    /// <summary>Plays the next message of the selected channel, if it plays messages automatically and none is playing.</summary>
    public void CheckAutoVoiceMessagePlay()
    {
        if (OfflineVoiceManager.Instance.IsPlaying || CurrentBaseMsg is not { } target
            || GetBaseChatMsgFromType(target.Type) is not { IsAcceptVoiceAutoPlay: true })
            return;

        // A message that can't be downloaded mustn't block the others.
        var waiting = GetOrAddList(voiceChatMsgs, target.DisplayName);
        waiting.RemoveAll(static message => message is { state: MessageState.Failed, downLocalPath: "" });
        if (waiting is not [{ downLocalPath.Length: > 0 } next, ..])
            return;
        RemoveVoiceMessage(next);
        OfflineVoiceManager.Instance.OnPlay(next);
    }

    /// <summary>Neither this message nor earlier ones play automatically any more.</summary>
    public void RemoveVoiceMessage(OVTMessageData message)
    {
        if (CurrentBaseMsg is not { } target)
            return;
        var waiting = GetOrAddList(voiceChatMsgs, target.DisplayName);
        waiting.RemoveRange(0, waiting.IndexOf(message) + 1);
    }

    /// <summary>Retries downloads and transcriptions that failed while the connection was lost.</summary>
    void ReConnectVoiceMsg()
    {
        foreach (var line in ChatMsgs.Values.Concat(friendsChatMsgs.Values).SelectMany(static lines => lines))
        {
            if (line.VoiceMsg is not { state: MessageState.Failed } message)
                continue;
            if (message.voiceParse == VoiceParse.Download)
                OfflineVoiceManager.Instance.OnDownLoad(message);
            else if (message.voiceParse == VoiceParse.SpeechTxt)
                OfflineVoiceManager.Instance.ConvertFromVoiceToTxt(message);
        }
    }

    /// <summary>A recording or transcription has ended. Views show its state.</summary>
    void OnMessageResultNotify(object result)
    {
        SendRecordings();
        GameEvents.LevelMsg_NewChatMessage.Raise(true);
    }

    /// <summary>Sends all recordings that have ended. Meanwhile, the player may already be recording the next one.</summary>
    void SendRecordings()
    {
        foreach (var (message, target, idAtStart) in TakeRecordings(MessageState.Success))
        {
            if (target.DisplayName == idAtStart)
                Send(target, message.serverFileId, ChatContentType.AUDIO);
            else
                ShowToast(rejectionTexts[AckStatus.KNotInChannel]);
        }
    }

    void OnMessagErrorNotify(int code)
    {
        Log.Warning($"语音报错 ：{code}"); // "Voice error"
        foreach (var (message, _, _) in TakeRecordings(MessageState.Failed))
            ShowToast(message.errorCode == ErrorInfoCode.ToShort ? TooShort : RecordingFailed);
    }

    /// <summary>Removes and returns the recordings in this state, except one that waits for <see cref="StopVoice"/>.</summary>
    (OVTMessageData Message, BaseChatMsg Target, string IdAtStart)[] TakeRecordings(MessageState state)
    {
        var waiting = state == MessageState.Success && HasUnsentVoice ? messageData : null;
        var taken = recordings.Where(recording => recording.Message.state == state && recording.Message != waiting).ToArray();
        recordings.RemoveAll(taken.Contains);
        return taken;
    }
}

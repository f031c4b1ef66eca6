using chat.client;
using Engine;

namespace Game;

// What the player says aloud, as a message.
public sealed partial class ChatManager
{
    const int TooShort = 84487;
    const int Unheard = 84488;

    /// <summary>
    /// What is recorded or on its way to the service, and to whom the player talked when he began. In another room or team, the same
    /// target has another name, and others would hear it.
    /// </summary>
    readonly List<(OVTMessageData Message, BaseChatMsg Target, string Name)> spoken = [];

    /// <summary>By the channel or partner: what has been spoken there, and not played by itself yet.</summary>
    readonly Dictionary<string, List<OVTMessageData>> voiceChatMsgs = [];

    /// <summary>What the player has recorded last, until it is sent.</summary>
    public OVTMessageData? messageData { get; private set; }

    /// <summary>Whether what is spoken plays by itself: with the team, the world, the guild, and in private.</summary>
    public bool[] VoiceChatSetup { get; } = new bool[4];

    /// <summary>What is recorded goes out by itself; scripts may keep it back.</summary>
    public bool IsAutoSendVoiceMessage { get; set; }

    /// <summary>Until <see cref="StopVoice"/>.</summary>
    /// <returns>False when nobody can hear the player.</returns>
    public bool RecordVoice()
    {
        var message = new OVTMessageData();
        IsAutoSendVoiceMessage = true;
        OfflineVoiceManager.Instance.OnStreamingRecord(message);
        if (message.state == MessageState.Failed)
            return false;
        messageData = message;
        if ((CurrentNpcBaseMsg ?? CurrentBaseMsg) is { } target)
            spoken.Add((message, target, target.DisplayName));
        return true;
    }

    public void StopVoice() => OfflineVoiceManager.Instance.OnStop();

    public void SetVoiceSetup()
    {
        foreach (var (type, plays) in presets.Zip(VoiceChatSetup))
            SetVoiceChat(type, plays);
        SetVoiceChat(ChatChannelType.Current, false);
    }

    public void SetVoiceChat(ChatChannelType type, bool plays) => GetBaseChatMsgFromType(type)?.IsAcceptVoiceAutoPlay = plays;

    /// <summary>Plays the next of what waits where the player is talking, if that is to play by itself and nothing else plays.</summary>
    public void CheckAutoVoiceMessagePlay()
    {
        if (OfflineVoiceManager.Instance.IsPlaying || CurrentBaseMsg is not { } target
            || GetBaseChatMsgFromType(target.Type) is not { IsAcceptVoiceAutoPlay: true })
            return;

        // For what can't be fetched all others would wait.
        var waiting = ListIn(voiceChatMsgs, target.DisplayName);
        waiting.RemoveAll(static message => message is { state: MessageState.Failed, downLocalPath: "" });
        if (waiting is not [{ downLocalPath.Length: > 0 } next, ..])
            return;
        RemoveVoiceMessage(next);
        OfflineVoiceManager.Instance.OnPlay(next);
    }

    /// <summary>The player has heard it: neither it nor what came before plays by itself.</summary>
    public void RemoveVoiceMessage(OVTMessageData message)
    {
        if (CurrentBaseMsg is not { } target)
            return;
        var waiting = ListIn(voiceChatMsgs, target.DisplayName);
        waiting.RemoveRange(0, waiting.IndexOf(message) + 1);
    }

    /// <summary>What couldn't be fetched or written down while the line was broken is tried again.</summary>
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

    void OnMessageResultNotify(object result)
    {
        if (result is string { Length: > 0 })
            GameEvents.LevelMsg_NewChatMessage.Raise(true); // What is said in a line can be read now.

        // What is recorded by now may be the next one.
        foreach (var (message, target, name) in TakeSpoken(MessageState.Success))
        {
            if (!IsAutoSendVoiceMessage)
                continue;
            if (target.DisplayName == name)
                Send(target, message.serverFileId, ChatContentType.AUDIO);
            else
                Tell(refusals[AckStatus.KNotInChannel]);
        }
    }

    void OnMessagErrorNotify(int code)
    {
        Log.Warning($"语音报错 ：{code}");
        foreach (var (message, _, _) in TakeSpoken(MessageState.Failed))
            Tell(message.errorCode == ErrorInfoCode.ToShort ? TooShort : Unheard);
    }

    /// <summary>Those that have come so far are no longer waited for.</summary>
    (OVTMessageData Message, BaseChatMsg Target, string Name)[] TakeSpoken(MessageState state)
    {
        var taken = spoken.Where(one => one.Message.state == state).ToArray();
        spoken.RemoveAll(taken.Contains);
        return taken;
    }
}

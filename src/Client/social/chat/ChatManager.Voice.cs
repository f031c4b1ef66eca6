using Engine;

namespace Game;

// What the player says aloud, as a message.
public sealed partial class ChatManager
{
    const int TooShort = 84487;

    OVTMessageData? messageData;

    /// <summary>Until <see cref="StopVoice"/>. Then it goes to whom the player talks to at the moment.</summary>
    public void RecordVoice() => OfflineVoiceManager.Instance.OnStreamingRecord(messageData = new OVTMessageData());

    public void StopVoice() => OfflineVoiceManager.Instance.OnStop();

    /// <summary>What couldn't be fetched while the line was broken is fetched now.</summary>
    void ReConnectVoiceMsg()
    {
        foreach (var line in ChatMsgs.Values.Concat(friendsChatMsgs.Values).SelectMany(static lines => lines))
        {
            if (line.VoiceMsg is { voiceParse: VoiceParse.Download, state: MessageState.Failed } message)
                OfflineVoiceManager.Instance.OnDownLoad(message);
        }
    }

    void OnMessageResultNotify(int result)
    {
        // What is recorded by now may be the next one.
        if (messageData is not { state: MessageState.Success } message)
            return;
        messageData = null;
        SendMessage(message.serverFileId, ChatContentType.AUDIO);
    }

    void OnMessagErrorNotify(int code)
    {
        Log.Warning($"语音报错 ：{code}");
        if (messageData?.errorCode != ErrorInfoCode.ToShort)
            return;
        messageData = null; // The next error is about another one.
        GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(TooShort));
    }
}

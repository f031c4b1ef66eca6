using System.Text.Json;
using Engine;

namespace Game;

/// <summary>A member of the player's voice room.</summary>
[ForScripts]
public sealed class MemberVoiceInfo
{
    public required string id { get; init; }

    /// <summary>Whether the player has muted the member.</summary>
    public bool isMircophone { get; set; }
}

/// <summary>The player's voice room: its members, who speaks, and who is muted.</summary>
[ForScripts]
public sealed class ChatVoiceManager : Singleton<ChatVoiceManager>, ILogout
{
    const int MaxVolume = 200;

    /// <summary>
    /// The log line of each <see cref="IXQFRoomManagement"/>. The values are sender, requested state, receiver and result.
    /// </summary>
    static readonly string[] logFormats =
    [
        "{0} want to {1} {2}'s capture,result is {3}",
        "{0} want to {1} {2}'s play,result is {3}",
        "{0} want to {1} {2}'s send,result is {3}",
        "{0} want to {1} {2}'s rec,result is {3}",
        "{0} want to {1} {2}'s mic,result is {3}",
        "{0} want to {1} {2}'s speaker,result is {3}",
        "{2}'s MIC_STATE is {1},result is {3}",
        "{2}'s SPEAKER_STATE is {1},result is {3}",
        "{0} want to {1} {2}'s mic and speaker,result is {3}",
    ];

    bool isListening;

    public string curRoomID { get; private set; } = "";

    public Dictionary<string, MemberVoiceInfo> membersDic { get; } = [];

    /// <summary>Ordered by when they started to speak.</summary>
    public List<string> speakingList { get; } = [];

    public UserClass userNum { get; private set; } = new(0, 0, 0);

    public AudioStreamNumber audioNumber { get; private set; } = new(0);

    /// <summary>The latest request for a member's devices.</summary>
    public RoomManagerClass imrm { get; private set; } = new();

    // The player's switches, 0 or 1, as of the latest request: microphone, sending, speaker, receiving.

    public int isCatpure { get; private set; }

    public int isSend { get; private set; }

    public int isPlay { get; private set; }

    public int isRec { get; private set; }

    static IXQFContext Service => IXQFContext.GetInstance();

    /// <summary>Joins a room after leaving the previous one.</summary>
    public void InitChatVoice(string roomName)
    {
        if (roomName == curRoomID)
            return;
        if (!isListening)
        {
            isListening = true;
            Service.OnExitRoomCompleteEvent += DestoryChatVoiceData;
            Service.OnRoomDisconnectEvent += OnRoomDisconnect;
            Service.OnEndpointsUpdateInfoEvent += OnEndpointsUpdateInfo;
            Service.onEventCallBack += OnEvent;
            Service.OnEnterRoomCompleteEvent += OnEnterRoomComplete;
        }
        ExitRoom();
        byte[] authBuffer = UserConfig.GetAuthBuffer(UserConfig.APPID, UserConfig.GetUserID(), roomName, UserConfig.AUTHKEY);
        int result = Service.EnterRoom(roomName, (IXQFRoomType)UserConfig.GetRoomType(), authBuffer);
        if (result == 0)
            curRoomID = roomName;
        else
            OnEnterRoomComplete(result, "");
    }

    public void ExitRoom()
    {
        if (curRoomID.Length == 0)
            return;
        curRoomID = "";
        Service.ExitRoom();
    }

    public void OnLogoutClean() => ExitRoom();

    public bool IsSpeaking(string userId) => speakingList.Contains(userId);

    /// <returns>False if the microphone can't be used.</returns>
    public bool OnMicrophone(bool isOn) =>
        (!isOn || Service.CheckMicPermission() == IXQF_RECORD_PERMISSION.IXQF_PERMISSION_GRANTED) && Service.GetAudioCtrl().EnableMic(isOn) == 0;

    public void OnSpeaker(bool isOn) => Service.GetAudioCtrl().EnableSpeaker(isOn);

    /// <param name="volume">0.5 leaves the voice unchanged; 1 doubles its volume.</param>
    public void SetMicrophoneVolume(float volume) => Service.GetAudioCtrl().SetMicVolume((int)(volume * MaxVolume));

    /// <param name="volume">0.5 leaves the voices unchanged; 1 doubles their volume.</param>
    public void SetSpeakerVolume(float volume) => Service.GetAudioCtrl().SetSpeakerVolume((int)(volume * MaxVolume));

    /// <summary>Mutes a member, or unmutes them. For the player's own entry, it only mutes.</summary>
    public void OnChangeOtherMicrophone(MemberVoiceInfo? member)
    {
        if (member == null)
            return;
        if (member.id == UserConfig.GetUserID())
        {
            AudioListModel.Instance.ForbidMemberVoice(member.id, isForbidden: true);
            return;
        }
        bool wasBlocked = AudioListModel.Instance.IsMemberVoiceForbidded(member.id);
        AudioListModel.Instance.ForbidMemberVoice(member.id, !wasBlocked);
        member.isMircophone = !wasBlocked;
        ShowWarnning(string.Format(wasBlocked ? "你已解除{0}的声音屏蔽" : "你已屏蔽{0}的声音", member.id)); // "You have unmuted/muted {0}"
    }

    /// <param name="isBlocked">Whether to mute the member.</param>
    public void SetOtherSpeaker(string userId, bool isBlocked)
    {
        if (membersDic.ContainsKey(userId))
            AudioListModel.Instance.ForbidMemberVoice(userId, isBlocked);
    }

    /// <summary>Another member wants to turn on the player's microphone. Scripts can replace this method to ask the player.</summary>
    /// <param name="device">The name of the device.</param>
    public void OnImMicCallBack(RoomManagerClass request, string device, int subType) { }

    public void ShowWarnning(string text) => GameEvents.OnMessagePanelLogNotify.Raise(text);

    /// <summary>Called when the player has left the room.</summary>
    public void DestoryChatVoiceData()
    {
        membersDic.Clear();
        speakingList.Clear();
        AudioListModel.Instance.Clear();
        GameEvents.OnRefreshMemberInfoNotify.Raise(membersDic);
    }

    void OnEnterRoomComplete(int result, string error)
    {
        ShowWarnning(result == 0 ? "EnterRoom Success!" : "EnterRoom Failed!");

        // The same event is also raised for each new unit. Then it carries the unit's id.
        if (result == 0)
            GameApp.Instance.DispatchEvent(GameMessage.OnJoinRoomCompleteNotify);
        else
            curRoomID = "";
    }

    void OnRoomDisconnect(int result, string error)
    {
        curRoomID = ""; // Otherwise, the player couldn't enter the same room again.
        DestoryChatVoiceData();
    }

    void OnEndpointsUpdateInfo(VoiceActivity change, string[] users)
    {
        Log.Info($"RefreshMemberList {users.Length}, {(int)change}");
        foreach (string user in users)
        {
            switch (change)
            {
                case VoiceActivity.Joined:
                    membersDic.TryAdd(user, new MemberVoiceInfo { id = user });
                    break;
                case VoiceActivity.Left:
                    membersDic.Remove(user);
                    speakingList.Remove(user);
                    break;
                case VoiceActivity.Speaking when !speakingList.Contains(user):
                    speakingList.Add(user);
                    break;
                case VoiceActivity.Silent:
                    speakingList.Remove(user);
                    break;
            }
        }
        foreach (var member in membersDic.Values)
            member.isMircophone = AudioListModel.Instance.IsMemberVoiceForbidded(member.id);
        GameEvents.OnRefreshMemberInfoNotify.Raise(membersDic);
    }

    void OnEvent(int type, int subType, string data)
    {
        Log.Info(data);
        try
        {
            if (type == VoiceEventType.Users)
                userNum = JsonSerializer.Deserialize<UserClass>(data) ?? userNum;
            else if (type == VoiceEventType.Streams)
                audioNumber = JsonSerializer.Deserialize<AudioStreamNumber>(data) ?? audioNumber;
            else if (type == VoiceEventType.Management && subType >= 0 && subType < logFormats.Length
                && JsonSerializer.Deserialize<RoomManagerClass>(data) is { } request)
                HandleRequest((IXQFRoomManagement)subType, imrm = request);
        }
        catch (JsonException e)
        {
            Log.Warning($"An event of the voice room is invalid: {e.Message}");
        }
    }

    void HandleRequest(IXQFRoomManagement operation, RoomManagerClass request)
    {
        ShowWarnning(string.Format(logFormats[(int)operation], request.SenderID, request.OperateValue, request.ReceiverID, request.Result));
        string user = UserConfig.GetUserID();
        if (request.ReceiverID != user || request.Result != 0)
            return;
        int value = request.OperateValue ? 1 : 0;
        bool isTurnedOnByOthers = request.OperateValue && request.SenderID != user;
        switch (operation)
        {
            case IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_CAPTURE_OP when isTurnedOnByOthers:
                OnImMicCallBack(request, "采集设备", (int)operation); // "recording device"
                break;
            case IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_AUDIO_SEND_OP when isTurnedOnByOthers:
                OnImMicCallBack(request, "上行", (int)operation); // "sending"
                break;
            case IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_MIC_OP when isTurnedOnByOthers:
                OnImMicCallBack(request, "麦克风", (int)operation); // "microphone"
                break;
            case IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_CAPTURE_OP:
                isCatpure = value;
                break;
            case IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_AUDIO_SEND_OP:
                isSend = value;
                break;
            case IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_MIC_OP:
                isCatpure = isSend = value;
                break;
            case IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_PLAY_OP:
                isPlay = value;
                break;
            case IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_AUDIO_REC_OP:
                isRec = value;
                break;
            case IXQFRoomManagement.IXQF_ROOM_MANAGEMENT_SPEAKER_OP:
                isPlay = isRec = value;
                break;
        }
    }
}

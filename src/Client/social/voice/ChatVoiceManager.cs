namespace Game;

/// <summary>Somebody in the player's voice room.</summary>
[ForScripts]
public sealed class MemberVoiceInfo
{
    public required string id { get; init; }

    /// <summary>The player doesn't want to hear him.</summary>
    public bool isMircophone { get; set; }
}

/// <summary>The room in which the player talks live: who is there, who speaks, and who isn't heard.</summary>
[ForScripts]
public sealed class ChatVoiceManager : Singleton<ChatVoiceManager>, ILogout
{
    const int LoudestVolume = 200;

    readonly HashSet<string> blocked = [];
    string curRoomID = "";
    bool listens;

    public Dictionary<string, MemberVoiceInfo> membersDic { get; } = [];

    /// <summary>In the order in which they began.</summary>
    public List<string> speakingList { get; } = [];

    static IXQFContext Service => OVTManager.Context;

    /// <summary>Enters a room, and leaves the one before.</summary>
    public void InitChatVoice(string roomName)
    {
        if (roomName == curRoomID)
            return;
        if (!listens)
        {
            listens = true;
            Service.OnEnterRoomCompleteEvent += OnEnterRoomComplete;
            Service.OnExitRoomCompleteEvent += DestoryChatVoiceData;
            Service.OnRoomDisconnectEvent += (_, _) =>
            {
                curRoomID = ""; // It can be entered again.
                DestoryChatVoiceData();
            };
            Service.OnEndpointsUpdateInfoEvent += OnEndpointsUpdateInfo;
        }
        ExitRoom();
        int result = Service.EnterRoom(roomName);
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

    /// <summary>Nobody hears who is gone, and the next one decides for himself whom he hears.</summary>
    public void OnLogoutClean()
    {
        ExitRoom();
        foreach (string user in blocked)
            Service.RemoveAudioBlackList(user);
        blocked.Clear();
    }

    public bool IsSpeaking(string userId) => speakingList.Contains(userId);

    public void OnMicrophone(bool isOn) => Service.EnableMic(isOn);

    public void OnSpeaker(bool isOn) => Service.EnableSpeaker(isOn);

    /// <param name="volume">0.5: as loud as the player speaks; 1 is twice that.</param>
    public void SetMicrophoneVolume(float volume) => Service.SetMicVolume((int)(volume * LoudestVolume));

    /// <param name="volume">0.5: as loud as the others speak; 1 is twice that.</param>
    public void SetSpeakerVolume(float volume) => Service.SetSpeakerVolume((int)(volume * LoudestVolume));

    /// <summary>Hears somebody no longer, or again.</summary>
    public void OnChangeOtherMicrophone(MemberVoiceInfo member) => SetOtherSpeaker(member.id, !member.isMircophone);

    /// <param name="isBlocked">He isn't heard any more.</param>
    public void SetOtherSpeaker(string userId, bool isBlocked)
    {
        if (!membersDic.TryGetValue(userId, out var member))
            return;
        member.isMircophone = isBlocked;
        if (isBlocked && blocked.Add(userId))
            Service.AddAudioBlackList(userId);
        else if (!isBlocked && blocked.Remove(userId))
            Service.RemoveAudioBlackList(userId);
    }

    void OnEnterRoomComplete(int result, string error)
    {
        GameEvents.OnMessagePanelLogNotify.Raise(result == 0 ? "EnterRoom Success!" : "EnterRoom Failed!");
        if (result != 0)
            curRoomID = "";
    }

    void DestoryChatVoiceData()
    {
        membersDic.Clear();
        speakingList.Clear();
        GameEvents.OnRefreshMemberInfoNotify.Raise(membersDic);
    }

    void OnEndpointsUpdateInfo(VoiceNews news, string[] users)
    {
        foreach (string user in users)
        {
            switch (news)
            {
                case VoiceNews.Came:
                    membersDic.TryAdd(user, new MemberVoiceInfo { id = user, isMircophone = blocked.Contains(user) });
                    break;
                case VoiceNews.Went:
                    membersDic.Remove(user);
                    speakingList.Remove(user);
                    break;
                case VoiceNews.Speaks when !speakingList.Contains(user):
                    speakingList.Add(user);
                    break;
                case VoiceNews.IsSilent:
                    speakingList.Remove(user);
                    break;
            }
        }
        GameEvents.OnRefreshMemberInfoNotify.Raise(membersDic);
    }
}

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

    /// <summary>Hears somebody no longer, or again.</summary>
    public void OnChangeOtherMicrophone(MemberVoiceInfo member)
    {
        member.isMircophone = blocked.Add(member.id);
        if (member.isMircophone)
        {
            Service.AddAudioBlackList(member.id);
            return;
        }
        blocked.Remove(member.id);
        Service.RemoveAudioBlackList(member.id);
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

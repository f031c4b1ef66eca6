using Tovrin;

namespace Servers;

/// <summary>Gives players access to the chat and to the channels that they belong to.</summary>
sealed class ChatAccess(Room room) : RoomSystem
{
    /// <summary>The channel type in a client's request for the recruitment channel. Other requests are for a world channel.</summary>
    const uint RecruitmentRequest = 2;

    readonly ChatServer chat = room.Realm.Chat;

    public override void Start()
    {
        room.On(ClientMessageID.ClientChangeChannelReq, Client_Change_Channel_Req.Parser, ChangeChannel);
    }

    public override void Enter(Player player)
    {
        var address = new Uri(chat.Url);
        player.Send(ServerMessageID.ServerChatServiceInfo, new Server_Chat_Service_Info
        {
            ChatServiceIp = address.Host, ChatServicePort = (uint)address.Port, NumOfWorldChannels = 1,
        });
        player.Send(ServerMessageID.ServerChatTokenRsp, new Server_Chat_Token_Rsp { ChatToken = chat.AllowLogin(player.RoleId) });

        // Unwelcome players will be moved to another room, and must not get the messages that they have missed in this one.
        if (room.MayStay(player))
            player.Send(ServerMessageID.ServerChannelInfo, new Server_Channel_Info { ChannelInfo = Join(player, ChatServer.Near, room.Id) });
    }

    /// <summary>Players get the room's messages only when they return. Otherwise, they could listen without being seen.</summary>
    public override void Leave(Player player) => chat.SetAway(player.RoleId, ChatServer.Near, room.Id);

    /// <summary>
    /// Each language has its own world channel. All share a recruitment channel, because clients show its posts in their own language.
    /// </summary>
    void ChangeChannel(Player player, Client_Change_Channel_Req request)
    {
        bool isRecruit = request.Ctype == RecruitmentRequest;
        string channel = isRecruit ? "recruit" : $"world_{request.NewWorldChannelId}";
        player.Send(ServerMessageID.ServerWorldChannel, new Server_World_Channel
        {
            WorldChannelId = request.NewWorldChannelId,
            ChannelInfo = Join(player, isRecruit ? ChatServer.Recruitment : ChatServer.World, channel),
        });
    }

    /// <summary>Also leaves the previous channel of this type, because a restarted client no longer knows which one it was.</summary>
    Channel_Info Join(Player player, uint type, string channel)
    {
        chat.JoinOnly(player.RoleId, type, channel);
        return new Channel_Info { Ctype = type, Cid = channel };
    }
}

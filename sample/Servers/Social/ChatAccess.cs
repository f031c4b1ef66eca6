using Tovrin;

namespace Servers;

/// <summary>Gives players access to the chat and to the channels that they belong to.</summary>
sealed class ChatAccess(Room room) : RoomSystem
{
    /// <summary>The channel type in requests of clients that want the recruitment channel of their language.</summary>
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

        // Players who are about to be sent away must not read the messages that they have missed.
        if (room.MayStay(player))
            player.Send(ServerMessageID.ServerChannelInfo, new Server_Channel_Info { ChannelInfo = Join(player, ChatServer.Near, room.Id) });
    }

    /// <summary>Players can't listen to a room in which the others don't see them. They get the messages when they are back.</summary>
    public override void Leave(Player player) => chat.SetAway(player.RoleId, ChatServer.Near, room.Id);

    /// <summary>Each language has a channel, but recruitment posts have one for all: clients show them in their own language.</summary>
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

    /// <summary>Replaces the previous channel of this type. A client that was restarted doesn't know it any more.</summary>
    Channel_Info Join(Player player, uint type, string channel)
    {
        chat.JoinOnly(player.RoleId, type, channel);
        return new Channel_Info { Ctype = type, Cid = channel };
    }
}

using Tovrin;

namespace Servers;

/// <summary>Leads players to the chat, and into the channels that they belong to.</summary>
sealed class ChatAccess : Subject
{
    /// <summary>What clients ask for when they want the channel of their language.</summary>
    const uint RecruitLines = 2;

    /// <summary>Each language has one, as clients number them.</summary>
    const uint MostChannels = 100;

    readonly Room room;
    readonly ChatServer chat;

    public ChatAccess(Room room)
    {
        (this.room, chat) = (room, room.Realm.Chat);
        room.On(ClientMessageID.ClientChangeChannelReq, Client_Change_Channel_Req.Parser, Change);
    }

    public override void Enter(Player player)
    {
        var address = new Uri(chat.Url);
        player.Send(ServerMessageID.ServerChatServiceInfo, new Server_Chat_Service_Info
        {
            ChatServiceIp = address.Host, ChatServicePort = (uint)address.Port, NumOfWorldChannels = 1,
        });
        player.Send(ServerMessageID.ServerChatTokenRsp, new Server_Chat_Token_Rsp { ChatToken = chat.Expect(player.Role.Card.RoleId) });

        // Who isn't welcome any more reads nothing of what was said while he was away.
        if (room.Bears(player))
            player.Send(ServerMessageID.ServerChannelInfo, new Server_Channel_Info { ChannelInfo = Join(player, ChatServer.Near, room.Id) });
    }

    /// <summary>Nobody listens whom the others don't see.</summary>
    public override void Leave(Player player) => chat.GoAway(player.Role.Card.RoleId, ChatServer.Near, room.Id);

    /// <summary>Calls for company are read in each one's own language, so all hear the same ones.</summary>
    void Change(Player player, Client_Change_Channel_Req request)
    {
        if (request.NewWorldChannelId >= MostChannels)
            return;
        bool isRecruit = request.Ctype == RecruitLines;
        string channel = isRecruit ? "recruit" : $"world_{request.NewWorldChannelId}";
        player.Send(ServerMessageID.ServerWorldChannel, new Server_World_Channel
        {
            WorldChannelId = request.NewWorldChannelId,
            ChannelInfo = Join(player, isRecruit ? ChatServer.Calls : ChatServer.World, channel),
        });
    }

    /// <summary>In place of the one before, of which a client that has begun anew doesn't know.</summary>
    Channel_Info Join(Player player, uint type, string channel)
    {
        chat.JoinOnly(player.Role.Card.RoleId, type, channel);
        return new Channel_Info { Ctype = type, Cid = channel };
    }
}

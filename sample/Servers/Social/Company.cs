using Tovrin;

namespace Servers;

/// <summary>Players may ask who else is in the room.</summary>
sealed class Company : Subject
{
    readonly Room room;

    public Company(Room room)
    {
        this.room = room;
        room.On(ClientMessageID.ClientRoomPlayerlistReq, Client_Room_Playerlist_Req.Parser, (player, _) => Tell(player));
    }

    void Tell(Player asking) => asking.Send(ServerMessageID.ServerRoomPlayerlistRsp, new Server_Room_Playerlist_Rsp
    {
        Playerlist = { room.Players.Select(player => Describe(player.Role.Card)) },
    });

    static Room_player_info Describe(Role_Base_Info card) => new()
    {
        RoleId = card.RoleId,
        Name = card.Name,
        Level = card.Level,
        LifeExperience = card.LifeExperience,
        ModId = card.ModId,
        IconMd5 = card.IconMd5,
    };
}

using Tovrin;

namespace Servers;

/// <summary>Counts what players do for others as honour of their guilds, and tells what it takes to found one.</summary>
sealed class GuildHonour : Subject
{
    const int ForErrand = 10;

    /// <summary>From which everybody may.</summary>
    const int LowestLevel = 1;

    public GuildHonour(Room room, Errands errands) =>
        errands.Ended += player => room.Realm.Lobby.Post(() => room.Realm.Guilds.Honour(player.Role.Card.RoleId, ForErrand));

    /// <summary>It costs nothing.</summary>
    public override void Enter(Player player) =>
        player.Send(ServerMessageID.ServerGuildCreateInit, new Server_Guild_Create_Init { Level = LowestLevel });
}

namespace Servers;

/// <summary>Counts what players do for others as honour of their guilds.</summary>
sealed class GuildHonour : Subject
{
    const int ForErrand = 10;

    public GuildHonour(Room room, Errands errands) =>
        errands.Ended += player => room.Realm.Lobby.Post(() => room.Realm.Guilds.Honour(player.Role.Card.RoleId, ForErrand));
}

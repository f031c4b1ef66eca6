namespace Servers;

/// <summary>Who does what others ask for does his guild honour.</summary>
sealed class Merits : Subject
{
    const int ForErrand = 10;

    public Merits(Room room, Errands errands) =>
        errands.Ended += player => room.Realm.Lobby.Post(() => room.Realm.Guilds.Honour(player.Role.Card.RoleId, ForErrand));
}

using System.Numerics;

namespace Servers;

/// <summary>
/// Guests stay in a home, in its parlour and in a cellar as long as they are welcome. Then they are led back to where everybody is.
/// </summary>
sealed class VisitorAccess : RoomSystem
{
    readonly Room room;

    public VisitorAccess(Room room)
    {
        this.room = room;
        room.MayStay = player => !IsUnwelcome(player);
    }

    public override void Tick(double seconds)
    {
        room.ForEach(room.Players.Where(IsUnwelcome).ToArray(), guest => room.MoveToRoom(guest, Realm.FirstRoom, Vector2.Zero));
    }

    /// <summary>Strangers may go down together. With whom somebody wants nothing more to do doesn't stay there for ever.</summary>
    bool IsUnwelcome(Player player) => player.IsGuest
        ? !room.Realm.IsWelcome(player.Role.Card.RoleId, room.Owner)
        : room.Realm.Chat.IsBlocked(room.Owner, player.Role.Card.RoleId);
}

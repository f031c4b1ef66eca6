using System.Numerics;

namespace Servers;

/// <summary>Players who are no longer welcome in a home, its house or a dungeon are moved back to the valley.</summary>
sealed class VisitorAccess(Room room) : RoomSystem
{
    public override void Start()
    {
        room.MayStay = player => !IsUnwelcome(player);
    }

    public override void Tick(double seconds)
    {
        room.ForEach(room.Players.Where(IsUnwelcome).ToArray(), guest => room.MoveToRoom(guest, Realm.FirstRoom, Vector2.Zero));
    }

    /// <summary>Guests in a home or house must be welcome. In a dungeon, everybody can stay unless the owner has blocked them.</summary>
    bool IsUnwelcome(Player player) => player.IsGuest
        ? !room.Realm.IsWelcome(player.RoleId, room.Owner)
        : room.Realm.Friends.HasBlocked(room.Owner, player.RoleId);
}

using System.Numerics;

namespace Servers;

/// <summary>Guests stay in a home, and in its parlour, as long as they are welcome. Then they are led back to where everybody is.</summary>
sealed class Hospitality : Subject
{
    readonly Room room;

    public Hospitality(Room room)
    {
        this.room = room;
        room.Bears = player => !IsUnwelcome(player);
    }

    public override void Live(double seconds)
    {
        foreach (var guest in room.Players.Where(IsUnwelcome).ToArray())
            room.Send(guest, Realm.FirstRoom, Vector2.Zero);
    }

    bool IsUnwelcome(Player player) => player.IsGuest && !room.Realm.IsWelcome(player.Role.Card.RoleId, room.Owner);
}

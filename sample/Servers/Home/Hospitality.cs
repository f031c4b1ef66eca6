using System.Numerics;

namespace Servers;

/// <summary>Guests stay in a home, and in its parlour, as long as they are welcome. Then they are led back to where everybody is.</summary>
sealed class Hospitality(Room room) : Subject
{
    const double SecondsBetweenRounds = 0.5;

    double sinceRound;

    public override void Live(double seconds)
    {
        sinceRound += seconds;
        if (sinceRound < SecondsBetweenRounds)
            return;
        sinceRound = 0;
        foreach (var guest in room.Players.Where(IsUnwelcome).ToArray())
            room.Send(guest, Realm.FirstRoom, Vector2.Zero);
    }

    bool IsUnwelcome(Player player) => player.IsGuest && !room.Realm.IsWelcome(player.Role.Card.RoleId, room.Owner);
}

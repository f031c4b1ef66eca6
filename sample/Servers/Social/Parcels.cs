namespace Servers;

/// <summary>Puts what players have taken out of their letters into their bags.</summary>
sealed class Parcels(Room room, Belongings belongings) : Subject
{
    const double SecondsBetweenRounds = 0.5;

    double sinceRound;

    public override void Live(double seconds)
    {
        sinceRound += seconds;
        if (sinceRound < SecondsBetweenRounds)
            return;
        sinceRound = 0;
        foreach (var player in room.Players)
        {
            foreach (var (letter, things) in room.Realm.Letters.Parcels(player.Role.Card.RoleId))
                HandOver(player, letter, things);
        }
    }

    /// <summary>
    /// The bag and the letter's number are kept in one file, and only by the next round the letter says that it is empty: whatever
    /// happens in between, nobody has it twice, or never.
    /// </summary>
    void HandOver(Player player, ulong letter, Stack[] things)
    {
        if (!player.Role.Part<Opened>("letters").Letters.Add(letter))
        {
            if (room.Keep())
                room.Realm.Letters.HandedOver(player.Role.Card.RoleId, letter);
            return;
        }
        foreach (var thing in things)
        {
            belongings.Give(player, thing);
            if (thing.Count > 0)
                belongings.DropFor(player, thing);
        }
        player.Save();
    }

    sealed class Opened
    {
        public HashSet<ulong> Letters { get; init; } = [];
    }
}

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

    /// <summary>The bag and the letter's number are kept in one file: whatever happens in between, nobody has it twice, or never.</summary>
    void HandOver(Player player, ulong letter, LetterThing[] things)
    {
        if (player.Role.Part<Opened>("letters").Letters.Add(letter))
        {
            foreach (var thing in things)
            {
                int left = thing.Count - belongings.Give(player, thing.Prefab, thing.Count);
                if (left > 0)
                    belongings.Drop(thing.Prefab, left, player.PlaceAt(room.Now));
            }
            player.Save();
        }
        room.Realm.Letters.HandedOver(player.Role.Card.RoleId, letter);
    }

    sealed class Opened
    {
        public HashSet<ulong> Letters { get; init; } = [];
    }
}

namespace Servers;

/// <summary>Friends see how somebody is, and what he wears, wherever they are.</summary>
sealed class Bearings(Room room, Belongings belongings) : Subject
{
    readonly Beat news = new(5);

    public override void Live(double seconds)
    {
        if (!news.Comes(seconds))
            return;
        room.Each(room.Players, player =>
        {
            var (before, now) = (player.Role.Bearing, Of(player));
            if (now == before)
                return;
            player.Role.Bearing = now;
            room.Realm.Friends.Show(player.Role);
            if (before != null && now.Level != before.Level)
                room.Realm.Friends.TellLimits(player.Role);
        });
    }

    Bearing Of(Player player)
    {
        var body = player.Role.Part<BodyRecord>("body");
        var (weapon, armor, hat) = (Worn(EquipSlot.Weapon), Worn(EquipSlot.Armor), Worn(EquipSlot.Hat));
        return new Bearing(
            player.Role.Card.Level, body.Health, Vitals.MostHealthOf(player), body.Hunger, Vitals.MostHunger, body.Mind, Vitals.MostMind,
            weapon?.Damage ?? 0, (armor?.Guard ?? 0) + (hat?.Guard ?? 0), weapon?.Kind, armor?.Kind, hat?.Kind,
            Worn(EquipSlot.Backpack)?.Kind);

        Stack? Worn(EquipSlot slot) => belongings.Worn(player, slot);
    }
}

/// <summary>What a room has seen of a role last. Others may read it at any time.</summary>
/// <param name="Guard">So much of each blow is kept off, in hundredths.</param>
sealed record Bearing(
    int Level, int Health, int MostHealth, int Hunger, int MostHunger, int Mind, int MostMind, int Damage, int Guard,
    string? Weapon, string? Armor, string? Hat, string? Backpack)
{
    /// <summary>What is worn, and where.</summary>
    public IEnumerable<(EquipSlot Slot, string Kind)> Worn
    {
        get
        {
            var places = new[] { (EquipSlot.Weapon, Weapon), (EquipSlot.Armor, Armor), (EquipSlot.Hat, Hat), (EquipSlot.Backpack, Backpack) };
            return places.Where(place => place.Item2 != null).Select(place => (place.Item1, place.Item2!));
        }
    }
}

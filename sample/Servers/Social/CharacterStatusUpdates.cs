/*
 * Watches the players of a room and tells their friends when level, vitals or equipment change.
 * When the timer is due, Tick builds a fresh CharacterStatus for each player and compares it with
 * the one kept in the role, which FriendLists reads when it describes a character. Nothing is sent
 * while the two are equal.
 */
namespace Servers;

/// <summary>Shows friends each other's condition and equipment, wherever they are.</summary>
sealed class CharacterStatusUpdates(Room room, Inventory inventory) : RoomSystem
{
    readonly IntervalTimer updateTimer = new(interval: 5);

    public override void Tick(double seconds)
    {
        if (!updateTimer.IsDue(seconds))
            return;
        room.ForEach(room.Players, player =>
        {
            var (before, now) = (player.Role.Status, StatusOf(player));
            // Records compare by value, so a difference in a single field, such as one point of
            // hunger, is enough to go on. The first status also differs from null.
            if (now == before)
                return;
            // Must come before SendDetails, which reads the status from the role and would
            // otherwise send the old values.
            player.Role.Status = now;
            room.Realm.Friends.SendDetails(player.Role);

            // The maximum number of friends depends on the level.
            if (before != null && now.Level != before.Level)
                room.Realm.Friends.SendMaxFriends(player.Role);
        });
    }

    CharacterStatus StatusOf(Player player)
    {
        var body = player.Role.Part<VitalsRecord>("body");
        var (weapon, armor, hat) = (Worn(EquipSlot.Weapon), Worn(EquipSlot.Armor), Worn(EquipSlot.Hat));
        // Empty slots count as 0 or null. Armor and hat add up: 60 and 20 give a protection of 80.
        return new CharacterStatus(
            player.Role.Card.Level, body.Health, Vitals.MaxHealthOf(player), body.Hunger, Vitals.MaxHunger, body.Mind, Vitals.MaxSanity,
            weapon?.Damage ?? 0, (armor?.Guard ?? 0) + (hat?.Guard ?? 0), weapon?.Kind, armor?.Kind, hat?.Kind,
            Worn(EquipSlot.Backpack)?.Kind);

        Stack? Worn(EquipSlot slot) => inventory.Worn(player, slot);
    }
}

/// <summary>A character's condition and equipment, as a room saw them last.</summary>
/// <param name="Protection">The percentage of damage that armor absorbs.</param>
sealed record CharacterStatus(
    int Level, int Health, int MaxHealth, int Hunger, int MaxHunger, int Sanity, int MaxSanity, int Damage, int Protection,
    string? Weapon, string? Armor, string? Hat, string? Backpack)
{
    /// <summary>The equipped items.</summary>
    public IEnumerable<(EquipSlot Slot, string Kind)> Worn
    {
        get
        {
            (EquipSlot Slot, string? Kind)[] items =
                [(EquipSlot.Weapon, Weapon), (EquipSlot.Armor, Armor), (EquipSlot.Hat, Hat), (EquipSlot.Backpack, Backpack)];
            // Leaves out empty slots, so somebody with only a hat yields a single pair.
            return items.Where(item => item.Kind != null).Select(item => (item.Slot, item.Kind!));
        }
    }
}

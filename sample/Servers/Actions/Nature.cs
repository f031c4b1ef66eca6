using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>What grows and lies around in a room. Players work on it, and after a while it is again as it was.</summary>
sealed class Nature : RoomSystem
{
    /// <summary>How far around a thing its pieces lie.</summary>
    const float Spread = 0.9f;

    /// <summary>Percent of a tool that a stroke takes.</summary>
    const int ToolWear = 1;

    readonly Room room;
    readonly Lazy<Terrain> land;
    readonly Belongings belongings;

    /// <summary>What isn't as it was in the beginning.</summary>
    readonly List<WorkedRecord> worked;

    /// <summary>Things that fall, and when they have.</summary>
    readonly List<(Growth Growth, double Until)> falling = [];

    bool grown;
    readonly IntervalTimer beat = new(5);

    public Nature(Room room, Lazy<Terrain> land, Deeds deeds, Belongings belongings)
    {
        (this.room, this.land, this.belongings) = (room, land, belongings);
        worked = room.Record.Part<List<WorkedRecord>>("worked");
        foreach (var action in GrowthKind.DoneWithThem)
            deeds.On(action, (player, entity, _) => entity is Growth growth && Work(player, growth));
    }

    /// <summary>Until the first player comes, nothing needs to be there.</summary>
    public override IEnumerable<string> Preload()
    {
        Task.Run(() => land.Value);
        return [];
    }

    public override void Enter(Player player)
    {
        if (grown)
            return;
        grown = true;

        // What the map no longer has is forgotten, and what would be something that is no more.
        var records = worked.Where(record => record.Is == "" || GrowthKind.Exists(record.Is)).DistinctBy(KeyOf).ToDictionary(KeyOf);
        worked.Clear();
        foreach (var thing in land.Value.Workable.Where(thing => !StructureKind.Exists(thing.Picture)))
        {
            if (!records.Remove(thing, out var record))
            {
                room.Add(new Growth(thing.Picture, thing.Place));
                continue;
            }
            worked.Add(record);
            Show(record);
        }

        static (string, Vector2) KeyOf(WorkedRecord record) => (record.Was, new Vector2(record.X, record.Z));
    }

    public override void Tick(double seconds)
    {
        double now = room.Now;
        foreach (var (growth, _) in falling.Where(one => one.Until < now))
            room.Remove(growth);
        falling.RemoveAll(one => one.Until < now);
        if (!beat.IsDue(seconds))
            return;
        room.ForEach(worked.Where(record => record.Returns > 0 && record.Returns < now).ToArray(), Return);
    }

    /// <summary>One stroke.</summary>
    bool Work(Player player, Growth growth)
    {
        var kind = growth.Kind;
        if (growth.Record is not { } record)
        {
            growth.Record = record = new WorkedRecord(growth.Picture, growth.Position.X, growth.Position.Y);
            (record.Is, record.Growth) = (growth.Picture, growth);
            worked.Add(record);
        }
        record.Strokes += belongings.Worn(player, EquipSlot.Weapon)?.Good.Strength ?? 1;
        record.Returns = room.Now + kind.Returns;
        if (kind.Action != Com_Actions.Pick)
            belongings.Wear(player, EquipSlot.Weapon, ToolWear);
        if (kind.Chips != 0)
            growth.ShowProjectile(kind.Chips, player);
        if (record.Strokes < kind.Strokes)
        {
            growth.PlayAnimation(growth.Picture + "-shake");
            return true;
        }
        (record.Is, record.Strokes) = (kind.Leaves, 0);
        if (room.Type == WorldType.WorldHome && (kind.Leaves == "" || GrowthKind.Of(kind.Leaves).Room == 0))
            (record.Is, record.Returns) = ("", 0); // Who clears land of his own wants it clear.
        Show(record);
        record.Growth?.SetAnimationState("left");
        if (kind.Falls > 0)
        {
            growth.Fall();
            falling.Add((growth, room.Now + kind.Falls));
        }
        else
        {
            room.Remove(growth);
        }
        foreach (var (good, count) in kind.Gives)
            belongings.GiveOrDrop(player, good, count);
        belongings.Scatter(kind.Drops, growth.Position, Spread);
        room.Save();
        return true;
    }

    /// <summary>Puts what is there now into the room.</summary>
    void Show(WorkedRecord record)
    {
        record.Growth = record.Is == "" ? null : new Growth(record.Is, new Vector2(record.X, record.Z)) { Record = record };
        if (record.Growth is { } growth)
            room.Add(growth);
    }

    /// <summary>Nothing grows where somebody stands.</summary>
    void Return(WorkedRecord record)
    {
        const float near = 1.5f;
        var place = new Vector2(record.X, record.Z);
        if (room.Players.Any(player => Vector2.Distance(player.PositionAt(room.Now), place) < near))
            return;
        worked.Remove(record);
        if (record.Growth is { } growth)
        {
            growth.Record = null;
            if (growth.Picture == record.Was)
                return;
            room.Remove(growth);
        }
        room.Add(new Growth(record.Was, place));
    }
}

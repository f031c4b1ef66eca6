using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// What stands, lies and lives in the dungeon room that the players are in. When they leave the room, its structures and items are saved
/// until they return. When they leave the floor, they get back the items that they have left there.
/// </summary>
sealed class DungeonRoomContents(Room room, Inventory inventory, Structures structures, Shop shop, MailDelivery mail) : Creatures(room)
{
    /// <summary>Leads from the camp to the next floor. It closes when the players leave the camp.</summary>
    public const string Portal = "portal03";

    const string RewardChest = "prize";

    /// <summary>The reward is at least this far from all doors, so that players who open it don't count as waiting there.</summary>
    const float ChestDistance = DungeonRoom.DoorReach + 1.5f;

    /// <summary>Enemies appear at least this far from the entrance, so that players have time to look around.</summary>
    const float FarFromDoor = 5;

    readonly DungeonRunRecord record = room.Record.Part<DungeonRunRecord>("cellar");
    Terrain? terrain;

    /// <summary>A player has killed an enemy.</summary>
    public event Action<Player>? Killed;

    public override Terrain Terrain => terrain!;

    public int EnemiesLeft => All.Count(static enemy => !enemy.IsDead);

    /// <summary>The boss of the current floor.</summary>
    public CreatureKind Boss => DungeonRules.Instance.Lords[Dungeons.Find(record.Dungeon).BossOn(record.Floor)];

    IEnumerable<CreatureKind> EnemyKinds => DungeonRules.Instance.Foes.Values.Append(Boss);

    bool IsFrozen => !record.IsInCamp && Dungeons.Find(record.Dungeon).IsFrozen;

    public override IEnumerable<string> Preload() => EnemyKinds.Select(static kind => kind.Prefab);

    public override void OnHit(Player attacker)
    {
        record.Fighters.Add(attacker.RoleId);
        Room.Save();
    }

    public override void OnKilled(Creature creature, Player killer) => Killed?.Invoke(killer);

    /// <summary>Guests may not be able to return for what they have left, so it is mailed to them.</summary>
    public override void ShutDown()
    {
        var ownedItems = record.Things.Values.SelectMany(static things => things)
            .SelectMany(structure => structure.TakeFromGuests(Room.Owner)).ToList();
        foreach (var droppedItems in record.Lying.Values)
        {
            ownedItems.AddRange(droppedItems.Where(item => item.BelongsToGuest(Room.Owner)).Select(static item => (item.By, item.What)));
            droppedItems.RemoveAll(item => item.BelongsToGuest(Room.Owner));
        }
        ReturnItems([.. ownedItems]);
        structures.ReturnGuestItems();
    }

    /// <summary>Restores what was in the room the last time, or furnishes a new room.</summary>
    /// <param name="entry">Where the players arrive.</param>
    /// <param name="rewardReceivers">The characters that get a share if there is a reward in the room.</param>
    public void Fill(DungeonRoom dungeonRoom, Vector2 entry, IEnumerable<ulong> rewardReceivers)
    {
        Room.MapData = DungeonMap.Draw(dungeonRoom.Size, IsFrozen ? Ground.FrozenCellar : Ground.Cellar);
        Room.Terrain = new Lazy<Terrain>(DungeonMap.CreateTerrain(dungeonRoom.Size, withDoors: true));
        terrain = DungeonMap.CreateTerrain(dungeonRoom.Size, withDoors: false);
        if (record.Things.Remove(dungeonRoom.Id, out var records))
            records.ForEach(structures.Add);
        else if (structures.All.Count == 0)
            AddFurniture(dungeonRoom, rewardReceivers);
        if (record.Lying.Remove(dungeonRoom.Id, out var droppedItems))
            droppedItems.ForEach(inventory.PlaceOnGround);
        shop.AddItems(dungeonRoom);
        if (!dungeonRoom.IsDone)
        {
            Creature[] savedEnemies = [.. record.Enemies.SelectMany(Restore)];
            Spawn(savedEnemies.Length > 0 ? savedEnemies : CreateEnemies(dungeonRoom, entry));
        }

        // A query, because the saved enemies must belong to the same moment as the wounds of the players and the loot.
        record.Enemies = All.Where(static enemy => !enemy.IsDead).Select(static enemy =>
            new EnemyRecord(enemy.Kind.Prefab, enemy.Home.X, enemy.Home.Y, enemy.Health));
    }

    /// <summary>Saves the structures and items of the room before the players leave it, except portals.</summary>
    public void Store()
    {
        ShareLoot();
        record.Things[record.Chamber] = [.. structures.All.Select(structure => structure.Record).Where(structure => structure.Kind != Portal)];
        record.Lying[record.Chamber] = [.. inventory.Collect(static _ => true)];
    }

    /// <summary>Called instead of <see cref="Store"/> when the players won't return to the floor.</summary>
    public void ClearFloor()
    {
        Store();
        ReturnItems(record.ClearFloor());
    }

    /// <summary>Empties the room when the players have left it.</summary>
    public void Clear()
    {
        foreach (var structure in structures.All.ToArray())
            structures.Remove(structure);
        shop.RemoveItems();
        record.Fighters.Clear();
        RemoveAll();
    }

    /// <summary>Places a chest with a share for each player. Higher difficulties give more.</summary>
    /// <param name="receivers">The characters that get a share.</param>
    /// <returns>The items in a share.</returns>
    public Stack[] PlaceReward(DungeonRoom dungeonRoom, IEnumerable<ulong> receivers)
    {
        var dungeon = Dungeons.Find(record.Dungeon);
        Stack[] items = [.. Enumerable.Range(0, record.Level).SelectMany(_ => dungeon.RandomReward()).Select((item, index) =>
            new Stack { Kind = item.Key, Count = item.Value, Place = index + 1 })];
        var (middle, half) = (dungeonRoom.Size.Middle, dungeonRoom.Size.Half);
        var position = middle + new Vector2(0, Math.Min(half.Y / 2, half.Y - ChestDistance));

        // Players couldn't reach items under the chest, so what the boss has dropped there is moved to the chest's edge.
        float radius = StructureKind.Of(RewardChest).Room / 100f;
        foreach (var item in inventory.Collect(item => Vector2.Distance(new Vector2(item.X, item.Z) / 100, position) < radius))
            inventory.PlaceOnGround(item with { Z = (int)((position.Y - radius) * 100) });
        structures.Add(StructureRecord.At(RewardChest, position) with
        {
            Shares = receivers.ToDictionary(role => role, _ => items.Select(item => item with { }).ToList()),
        });
        return items;
    }

    /// <summary>
    /// Divides what enemies have dropped among the players who have fought them. What doesn't fit into their bags stays on the ground.
    /// </summary>
    public void ShareLoot()
    {
        var takers = Room.Players.Where(player => record.Fighters.Contains(player.RoleId)).ToArray();
        if (takers.Length == 0)
            return;
        int next = 0;
        foreach (var loot in inventory.Collect(static item => item is { IsNew: true, By: 0 }))
        {
            // Players take turns, until nobody has room for more.
            int refusals = 0;
            while (loot.What.Count > 0 && refusals < takers.Length)
            {
                int taken = inventory.Give(takers[next++ % takers.Length], loot.What with { Count = 1 }, isNew: true);
                loot.What.Count -= taken;
                refusals = taken > 0 ? 0 : refusals + 1;
            }
            if (loot.What.Count > 0)
                inventory.PlaceOnGround(loot);
        }
    }

    /// <summary>Chests are shown on the map.</summary>
    public rogueLike_minimap_data DescribeIcons(DungeonRoom dungeonRoom)
    {
        var middle = dungeonRoom.Size.Middle * 100;
        var records = dungeonRoom.Id == record.Chamber ? structures.All.Select(structure => structure.Record)
            : record.Things.GetValueOrDefault(dungeonRoom.Id, []);
        return new rogueLike_minimap_data
        {
            Roomid = dungeonRoom.Id,
            IconList =
            {
                records.Where(structure => structure.Kind is RewardChest or "chest").Select(structure =>
                    new rogueLike_icon { X = structure.X - (int)middle.X, Z = structure.Z - (int)middle.Y, Iconname = "chest" }),
            },
        };
    }

    /// <returns>Nothing if the designers have removed the kind.</returns>
    IEnumerable<Creature> Restore(EnemyRecord enemy) => EnemyKinds.Where(kind => kind.Prefab == enemy.Prefab).Select(kind =>
    {
        var creature = new Creature(Scale(kind), new Vector2(enemy.X, enemy.Z), heading: 180);
        creature.RestoreHealth(enemy.Health, Room.Now);
        return creature;
    });

    void AddFurniture(DungeonRoom dungeonRoom, IEnumerable<ulong> rewardReceivers)
    {
        var (middle, half) = (dungeonRoom.Size.Middle, dungeonRoom.Size.Half);
        foreach (var piece in DungeonRules.Instance.FurnitureOf(dungeonRoom.Kind, record.Seed + record.Floor + dungeonRoom.Id))
        {
            string kind = IsFrozen ? DungeonRules.Instance.Frozen.GetValueOrDefault(piece.Is, piece.Is) : piece.Is;
            structures.Add(StructureRecord.At(kind, middle + new Vector2(piece.X, piece.Y) * half));
        }
        if (dungeonRoom.Kind == DungeonRoomKind.Lucky)
            PlaceReward(dungeonRoom, rewardReceivers);
    }

    /// <summary>There are more enemies on lower floors.</summary>
    IEnumerable<Creature> CreateEnemies(DungeonRoom dungeonRoom, Vector2 entry)
    {
        const int usualCount = 2;
        const int maxCount = 6;

        // How far from the middle of the room they appear. 1 is the wall.
        const float spread = 0.7f;
        var (middle, half) = (dungeonRoom.Size.Middle, dungeonRoom.Size.Half);
        if (dungeonRoom.Kind == DungeonRoomKind.Boss)
        {
            yield return new Creature(Scale(Boss), middle + new Vector2(0, half.Y / 4), heading: 180);
            yield break;
        }
        var kinds = DungeonRules.Instance.Foes.Values.ToArray();
        for (int remaining = Math.Min(usualCount + Random.Next(2) + record.Floor / 2, maxCount); remaining > 0;)
        {
            var kind = kinds[Random.Next(kinds.Length)];
            var position = middle + new Vector2(Random.NextSingle() * 2 - 1, Random.NextSingle() * 2 - 1) * half * spread;
            if (!Terrain.IsFree(position, kind.Room) || Vector2.Distance(position, entry) < FarFromDoor)
                continue;
            remaining--;
            yield return new Creature(Scale(kind), position, Random.Next(360));
        }
    }

    CreatureKind Scale(CreatureKind enemy) =>
        enemy with { Health = record.Scale(enemy.Health), Fight = enemy.Fight! with { Damage = record.Scale(enemy.Fight.Damage) } };

    /// <summary>Returns the items that players have left on a previous floor. What doesn't fit into their bags is mailed.</summary>
    void ReturnItems((ulong Role, Stack What)[] ownedItems)
    {
        foreach (var (role, items) in ownedItems.GroupBy(item => item.Role, item => item.What).Select(own => (own.Key, own.ToList())))
        {
            if (Room.Players.FirstOrDefault(player => player.RoleId == role) is { } owner)
                items.ForEach(item => inventory.Give(owner, item));
            mail.MailItems(role, items.Where(item => item.Count > 0));
        }
    }
}

using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// A way down through the cellar below the forest, floor by floor. Who goes down is in one chamber of it at a time, and each of them
/// takes place in the same room of the world. Between the floors lies a camp.
/// </summary>
sealed partial class DungeonRun : Creatures
{
    /// <summary>So near to a door one walks through it.</summary>
    const float DoorReach = 3.5f;

    /// <summary>Who has come through a door stands so far from it.</summary>
    const float Step = 2;

    /// <summary>Who comes in has time to look around.</summary>
    const float FarFromDoor = 5;

    /// <summary>How near to the portal one steps into it.</summary>
    const float PortalReach = 1.6f;

    /// <summary>Experience that a foe is worth; a boss is worth so many of them.</summary>
    const int ExperiencePerEnemy = 10;
    const int BossFactor = 10;

    /// <summary>As clients number what is special about a chamber: water drips from above.</summary>
    const uint Wet = 1;

    const string RewardChest = "prize";
    const string Portal = "portal03";

    /// <summary>From the middle of the camp.</summary>
    static readonly Vector2 portalPosition = new(0, 5);

    /// <summary>Where one comes into the camp: in its middle is the fire.</summary>
    static readonly Vector2 campPosition = DungeonRoom.Camp.Size.Middle - new Vector2(4, 3);

    readonly Room room;
    readonly Inventory inventory;
    readonly Structures structures;
    readonly Shop shop;
    readonly Vitals vitals;
    readonly MailDelivery mail;
    readonly DungeonRunRecord record;

    /// <summary>Roles that have hit a foe in the chamber.</summary>
    readonly HashSet<ulong> fighters = [];

    DungeonFloor floor;
    DungeonRoom here;
    Terrain terrain;
    Vector2 entryPosition;
    bool isFurnished;

    /// <summary>Somebody has come along with its owner, and that is noted.</summary>
    bool isVisited;

    /// <summary>So many foes.</summary>
    int enemiesLeft;

    public DungeonRun(Room room, Inventory inventory, Structures structures, Shop shop, Vitals vitals, MailDelivery mail) : base(room)
    {
        (this.room, this.inventory, this.structures, this.shop) = (room, inventory, structures, shop);
        (this.vitals, this.mail) = (vitals, mail);
        record = room.Record.Part<DungeonRunRecord>("cellar");
        floor = CreateFloor();
        here = floor.Find(record.Chamber) ?? DungeonRoom.Camp;
        UpdateTerrain();
        room.On(ClientMessageID.ClientRoguelikeEnterDoor, Client_Roguelike_EnterDoor.Parser, (player, request) =>
            GoThroughDoor(player, (Side)request.Door));
        room.On(ClientMessageID.ClientRoguelikeChooseFloor, Client_Roguelike_Choose_Floor.Parser, (_, _) => OpenPortal());
        vitals.Respawned += ReturnToEntry;
        RegisterRequests();
    }

    public override Terrain Terrain => terrain;

    bool IsInCamp => here == DungeonRoom.Camp;

    bool IsFrozen => !IsInCamp && Dungeons.Find(record.Dungeon).IsFrozen;

    CreatureKind Boss => DungeonRules.Instance.Lords[Dungeons.Find(record.Dungeon).Lord];

    /// <summary>
    /// Its owner begins at the top when he has had enough the last time, or has chosen another way down. Whoever else comes takes nobody there.
    /// </summary>
    public override void SetUp()
    {
        if (room.Realm.Players.Find(room.Owner) is not { } role || room.Players.Any(player => player.Role == role)
            || (room.Players.Count > 0 && room.ConnectedPlayers.All(player => player.Role != role)))
            return;
        var chosen = room.Players.Count == 0 ? Dungeons.ChosenBy(role) : (record.Dungeon, record.Level);
        if (!record.IsOver && chosen == (record.Dungeon, record.Level))
            return;
        (record.Dungeon, record.Level) = chosen;
        StartOver();
    }

    public override IEnumerable<string> Preload() => DungeonRules.Instance.Foes.Values.Append(Boss).Select(kind => kind.Prefab);

    /// <summary>
    /// Who comes from elsewhere stands in the middle, or by the fire, and so does everybody at the top. Nobody covers the owner.
    /// </summary>
    public override void Prepare(Player player)
    {
        ulong role = player.Role.Card.RoleId;
        if (player.Role is not { X: 0, Z: 0 } && record.Won.ContainsKey(role))
            return;
        float aside = role == room.Owner ? 0 : role % 2 == 0 ? 1 : -1;
        player.Role.SetPosition((IsInCamp ? campPosition : here.Size.Middle) + new Vector2(aside, 0));
    }

    public override void Enter(Player player)
    {
        if (!isFurnished)
            Furnish();
        if (record.Won.TryAdd(player.Role.Card.RoleId, []) && player.Role.Card.RoleId != room.Owner)
        {
            // Floors that were done before he came bring a guest nothing.
            foreach (var done in record.Floors.Values)
                done.Rewarded.Add(player.Role.Card.RoleId);
        }
        itemsAtStart[player.Role.Card.RoleId] = Inventory.CountEverything(player.Role);
        if (!IsInCamp)
            SendRoom(player);
        if (record.Victors.Remove(player.Role.Card.RoleId))
        {
            Dungeons.MarkPassed(player, record.Dungeon, room.UnixTime);
            room.Save();
        }
        player.Send(ServerMessageID.ServerWorldMoistureNtf, new Server_World_Moisture_Ntf
        {
            WorldMoisture = new WorldMoisture { PrecipType = here.IsWet ? "rain" : "none" },
        });
        if (isVisited || player.Role.Card.RoleId == room.Owner)
            return;
        room.Realm.SetVisited(room.Id, isVisited: true);
        isVisited = true;
    }

    void SendRoom(Player player)
    {
        DungeonRoom[] seen = [.. floor.Rooms.Where(dungeonRoom => record.Seen.Contains(dungeonRoom.Id))];
        player.Send(ServerMessageID.ServerRoguelikeAimId, new Server_Roguelike_AimID
        {
            Room = here.Describe(),
            Path = { seen.Select(dungeonRoom => dungeonRoom.Describe()) },
            NextRoom = { here.Neighbours.Select(way => new rogueLike_next_room { Doordir = (uint)way.Key, Roomtype = (uint)way.Value.Kind }) },
            MinimapData = { seen.Select(DescribeIcons) },
            Envlist = { here.IsWet ? [Wet] : [] },
        });
        SendDoors(player);
        if (here.Kind == DungeonRoomKind.Boss && !here.IsDone)
            player.Send(ServerMessageID.ServerInstanceTeamBossSpawnNtf, new Server_Instance_Team_Boss_Spawn_Ntf { Prefab = Boss.Prefab });
    }

    /// <summary>All who are there learn from it.</summary>
    public override void OnKilled(Creature creature, Player by)
    {
        ulong role = by.Role.Card.RoleId;
        record.Fallen[role] = record.Fallen.GetValueOrDefault(role) + 1;
        int points = Scale(here.Kind == DungeonRoomKind.Boss ? ExperiencePerEnemy * BossFactor : ExperiencePerEnemy);
        record.Experience += points;
        foreach (var player in room.Players)
            Experience.Gain(player, points);
    }

    public override void OnHit(Player by) => fighters.Add(by.Role.Card.RoleId);

    public override void Leave(Player player)
    {
        ulong role = player.Role.Card.RoleId;

        // Who has had enough doesn't come back to where he was, even if he has only lost his line.
        if (record.IsOver && role == room.Owner)
            player.Role.SetPosition(default);
        if (!itemsAtStart.ContainsKey(role))
            return;
        record.Won[role] = ItemsWonBy(player.Role);
        itemsAtStart.Remove(role);
    }

    /// <summary>Whoever came along with the owner may find no way back to what he has left.</summary>
    public override void ShutDown()
    {
        var left = record.Things.Values.SelectMany(static things => things).SelectMany(structure => structure.TakeFromGuests(room.Owner)).ToList();
        foreach (var lying in record.Lying.Values)
        {
            left.AddRange(lying.Where(one => one.BelongsToGuest(room.Owner)).Select(static one => (one.By, one.What)));
            lying.RemoveAll(one => one.BelongsToGuest(room.Owner));
        }
        ReturnItems([.. left]);
        structures.ReturnGuestItems();
    }

    public override void Tick(double seconds)
    {
        base.Tick(seconds);
        int alive = All.Count(enemy => !enemy.IsDead);
        if (alive != enemiesLeft)
        {
            enemiesLeft = alive;
            if (alive == 0)
                FinishRoom();
            foreach (var player in room.Players)
                SendDoors(player);
        }
        if (IsInCamp && structures.Find(Portal) is { } portal
            && room.Players.Any(player => Vector2.Distance(player.PositionAt(room.Now), portal.Position) < PortalReach))
            MoveTo(floor.Entry, floor.Entry.Size.Middle, isSame: false);
    }

    /// <summary>Who is still there comes along.</summary>
    void StartOver()
    {
        StoreRoom();
        ReturnItems(record.StartOver(room.Now));
        likes.Clear();
        itemsAtStart.Clear();
        floor = CreateFloor();
        here = floor.Entry;
        UpdateTerrain();
        isFurnished = false;
        foreach (var player in room.Players.ToArray())
            room.Reenter(player, here.Size.Middle, isSame: false);
    }

    /// <summary>The same record always gives the same floor.</summary>
    DungeonFloor CreateFloor()
    {
        var dug = new DungeonFloor(record.Floor, record.Seed + record.Floor);
        foreach (var dungeonRoom in dug.Rooms)
            dungeonRoom.IsDone |= record.Done.Contains(dungeonRoom.Id);
        return dug;
    }

    /// <summary>The room has the ground of the chamber that the players are in.</summary>
    [MemberNotNull(nameof(terrain))]
    void UpdateTerrain()
    {
        room.Type = IsInCamp ? WorldType.WorldCamp : WorldType.WorldRoguelikeServer;
        room.MapData = DungeonMap.Draw(here.Size, IsFrozen ? Ground.FrozenCellar : Ground.Cellar);
        room.Terrain = new Lazy<Terrain>(DungeonMap.CreateTerrain(here.Size, withDoors: true));
        terrain = DungeonMap.CreateTerrain(here.Size, withDoors: false);
        entryPosition = here.Size.Middle;
        vitals.Portals = [entryPosition];
        record.Seen.Add(here.Id);
        record.Chamber = here.Id;
        room.Save();
    }

    /// <summary>What stood there last may have been put there again already.</summary>
    void Furnish()
    {
        isFurnished = true;
        if (record.Things.Remove(here.Id, out var records))
            records.ForEach(structures.Add);
        else if (structures.All.Count == 0)
            AddFurniture();
        if (record.Lying.Remove(here.Id, out var lying))
            lying.ForEach(inventory.PlaceOnGround);
        shop.AddItems(here);
        if (!here.IsDone)
            Spawn(CreateEnemies());
        enemiesLeft = All.Count;
    }

    void AddFurniture()
    {
        var (middle, half) = (here.Size.Middle, here.Size.Half);
        foreach (var one in DungeonRules.Instance.FurnitureOf(here.Kind, record.Seed + record.Floor + here.Id))
        {
            string kind = IsFrozen ? DungeonRules.Instance.Frozen.GetValueOrDefault(one.Is, one.Is) : one.Is;
            structures.Add(StructureRecord.At(kind, middle + new Vector2(one.X, one.Y) * half));
        }
        if (here.Kind == DungeonRoomKind.Lucky)
            PlaceReward();
    }

    /// <summary>The deeper, the more of them.</summary>
    IEnumerable<Creature> CreateEnemies()
    {
        const int usual = 2;
        const int most = 6;
        var (middle, half) = (here.Size.Middle, here.Size.Half);
        if (here.Kind == DungeonRoomKind.Boss)
        {
            yield return new Creature(Scale(Boss), middle + new Vector2(0, half.Y / 3), 180);
            yield break;
        }
        var kinds = DungeonRules.Instance.Foes.Values.ToArray();
        for (int wanted = Math.Min(usual + Random.Next(2) + record.Floor / 2, most); wanted > 0;)
        {
            var kind = kinds[Random.Next(kinds.Length)];
            var place = middle + new Vector2(Random.NextSingle() * 2 - 1, Random.NextSingle() * 2 - 1) * half * 0.7f;
            if (!terrain.IsFree(place, kind.Room) || Vector2.Distance(place, entryPosition) < FarFromDoor)
                continue;
            wanted--;
            yield return new Creature(Scale(kind), place, Random.Next(360));
        }
    }

    CreatureKind Scale(CreatureKind enemy) =>
        enemy with { Health = Scale(enemy.Health), Fight = enemy.Fight! with { Damage = Scale(enemy.Fight.Damage) } };

    /// <summary>With each level it is half as much again.</summary>
    int Scale(int value) => value * (record.Level + 1) / 2;

    /// <summary>Who is there, or on the way, or has fought.</summary>
    IEnumerable<ulong> RewardReceivers => room.ConnectedPlayers.Select(player => player.Role.Card.RoleId).Union(fighters);

    /// <summary>The harder it is, the more lies there, for each of them.</summary>
    /// <returns>What one can win there.</returns>
    Stack[] PlaceReward()
    {
        var dungeon = Dungeons.Find(record.Dungeon);
        Stack[] items = [.. Enumerable.Range(0, record.Level).SelectMany(_ => dungeon.RandomReward()).Select((item, place) =>
            new Stack { Kind = item.Key, Count = item.Value, Place = place + 1 })];
        structures.Add(StructureRecord.At(RewardChest, here.Size.Middle + new Vector2(0, here.Size.Half.Y / 2)) with
        {
            Shares = RewardReceivers.ToDictionary(role => role, _ => items.Select(item => item with { }).ToList()),
        });
        return items;
    }

    /// <summary>Nobody is left who would keep the players there.</summary>
    void FinishRoom()
    {
        here.IsDone = true;
        record.Done.Add(here.Id);
        if (here.Kind == DungeonRoomKind.Boss)
        {
            record.Bosses++;
            room.Broadcast(ServerMessageID.ServerInstanceTeamBossDeadNtf, new Server_Instance_Team_Boss_Dead_Ntf { Prefab = Boss.Prefab });
            room.Broadcast(ServerMessageID.ServerInstanceTeamBossDrop, new Server_Instance_Team_Boss_Drop
            {
                ChanceLoot = { PlaceReward().Select(item => Dungeons.Describe(item.Kind, item.Count)) },
                SetLoot = { Boss.Drops.Select(item => Dungeons.Describe(item.Key, item.Value)) },
            });
            foreach (var player in room.Players)
            {
                Dungeons.MarkPassed(player, record.Dungeon, room.UnixTime);
                SendRun(player);
            }
            record.Victors.UnionWith(RewardReceivers.Except(room.Players.Select(player => player.Role.Card.RoleId)));
        }
        room.Save();
    }

    void SendDoors(Player player) => player.Send(ServerMessageID.ServerRoguelikeAimIdDoorStatus, new Server_Roguelike_AimID_Door_Status
    {
        Doorup = IsOpen(Side.Up), Doordown = IsOpen(Side.Down), Doorleft = IsOpen(Side.Left), Doorright = IsOpen(Side.Right),
        Roomfinish = here.IsDone, NeedKill = (uint)enemiesLeft,
    });

    bool IsOpen(Side side) => here.IsDone && (here.Neighbours.ContainsKey(side) || here.Gate == side && here.Kind == DungeonRoomKind.Exit);

    /// <summary>
    /// Somebody walks through a door. All go with him. Since his last word he may have walked on, against what is behind it.
    /// </summary>
    void GoThroughDoor(Player player, Side side)
    {
        if (!IsOpen(side) || player.Walk.DistanceTo(here.Size.DoorAt(side), room.Now) > DoorReach)
            return;
        if (here.Neighbours.TryGetValue(side, out var next))
        {
            var door = next.Size.DoorAt(DungeonFloor.Opposite(side));
            MoveTo(next, door + Vector2.Normalize(next.Size.Middle - door) * Step, isSame: true);
        }
        else
        {
            MoveTo(DungeonRoom.Camp, campPosition, isSame: false);
        }
    }

    /// <summary>
    /// Somebody has fallen, and doesn't wait for help. His friends fight on, and he comes back where they came in. When none of them
    /// stands any more, all get up at the way into the floor.
    /// </summary>
    void ReturnToEntry(Player player)
    {
        if (here == floor.Entry || room.Players.Any(other => other != player && !other.IsGhost))
            return;
        vitals.ReviveAll();
        MoveTo(floor.Entry, floor.Entry.Size.Middle, isSame: true);
    }

    /// <param name="isSame">Their clients are in the cellar, and need only change the chamber.</param>
    void MoveTo(DungeonRoom next, Vector2 place, bool isSame)
    {
        ShareLoot();
        StoreRoom();
        here = next;
        if (IsInCamp)
        {
            ReturnItems(record.FinishFloor(room.Now));
            floor = CreateFloor();
        }
        Arrive(place, isSame);
    }

    /// <summary>All its foes are there again.</summary>
    void ResetFloor()
    {
        ShareLoot();
        StoreRoom();
        vitals.ReviveAll();
        ReturnItems(record.ClearFloor());
        floor = CreateFloor();
        here = floor.Entry;
        Arrive(here.Size.Middle, isSame: true);
    }

    void Arrive(Vector2 place, bool isSame)
    {
        UpdateTerrain();
        entryPosition = place;
        vitals.Portals = [entryPosition];
        Furnish();

        // Side by side, and none of them in the door.
        var way = here.Size.Middle - place;
        var aside = way == Vector2.Zero ? Vector2.UnitX : Vector2.Normalize(new Vector2(-way.Y, way.X));
        foreach (var (index, player) in room.Players.ToArray().Index())
            room.Reenter(player, place + aside * (index % 2 == 0 ? -index / 2 : index / 2 + 1), isSame);
    }

    /// <summary>What foes have dropped is for those who have fought them. What they can't carry stays there.</summary>
    void ShareLoot()
    {
        var takers = room.Players.Where(player => fighters.Contains(player.Role.Card.RoleId)).ToArray();
        if (takers.Length == 0)
            return;
        int next = 0;
        foreach (var loot in room.Entities.OfType<DroppedItem>().Where(static dropped => dropped.Record is { IsNew: true, By: 0 }).ToArray())
            inventory.PickUp(takers[next++ % takers.Length], loot);
    }

    /// <summary>Nobody comes back to what somebody has left behind: he gets it himself, or in a letter.</summary>
    void ReturnItems((ulong Role, Stack What)[] left)
    {
        foreach (var (role, items) in left.GroupBy(one => one.Role, one => one.What).Select(own => (own.Key, own.ToList())))
        {
            if (room.Players.FirstOrDefault(player => player.Role.Card.RoleId == role) is { } owner)
                items.ForEach(item => inventory.Give(owner, item));
            mail.MailItems(role, items.Where(item => item.Count > 0));
        }
    }

    /// <summary>What stands and lies here is remembered. A portal leads down once.</summary>
    void StoreRoom()
    {
        record.Things[here.Id] = [.. structures.All.Select(structure => structure.Record).Where(structure => structure.Kind != Portal)];
        foreach (var structure in structures.All.ToArray())
            structures.Remove(structure);
        record.Lying[here.Id] = inventory.ClearGround();
        shop.RemoveItems();
        fighters.Clear();
        RemoveAll();
    }

    /// <summary>Chests are on the map.</summary>
    rogueLike_minimap_data DescribeIcons(DungeonRoom dungeonRoom)
    {
        var middle = dungeonRoom.Size.Middle * 100;
        var records = dungeonRoom == here ? structures.All.Select(structure => structure.Record)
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

    void OpenPortal()
    {
        if (IsInCamp && structures.Find(Portal) == null)
            structures.Add(StructureRecord.At(Portal, here.Size.Middle + portalPosition));
    }
}

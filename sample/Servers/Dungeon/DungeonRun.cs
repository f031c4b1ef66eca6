using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// A run through the dungeon, floor by floor, with a camp after each floor. All players of a run are always in the same dungeon room.
/// When they move on, they stay in the same room of the server, which becomes the next dungeon room.
/// </summary>
sealed partial class DungeonRun(
    Room room, Dungeons dungeons, Inventory inventory, Structures structures, Shop shop, Vitals vitals, MailDelivery mail) : Creatures(room)
{
    /// <summary>Players this close to a door can go through it.</summary>
    const float DoorReach = 3.5f;

    /// <summary>
    /// Players arrive at this distance from the door. If they were nearer, they would count as waiting there, and one step of a friend would
    /// take the whole team back.
    /// </summary>
    const float ArrivalDistance = DoorReach + 0.5f;

    /// <summary>The reward is at least this far from all doors, so that players who open it don't count as waiting there.</summary>
    const float ChestDistance = DoorReach + 1.5f;

    /// <summary>Enemies appear at least this far from the entrance, so that players have time to look around.</summary>
    const float FarFromDoor = 5;

    /// <summary>Players this close to the portal can go to the next floor.</summary>
    const float PortalReach = 1.6f;

    /// <summary>How many seconds the others have to finish what they are doing when a player goes to an exit.</summary>
    const int TimeToGather = 10;

    /// <summary>A text id in the client's tables.</summary>
    const int TeamMovesOn = 85040;

    /// <inheritdoc cref="TeamMovesOn"/>
    const int OthersArePlaying = 85029;

    const int ExperiencePerEnemy = 10;

    /// <summary>A boss gives this many times as much experience as other enemies.</summary>
    const int BossFactor = 10;

    /// <summary>The client's id of the effect for dripping water.</summary>
    const uint Wet = 1;

    const string RewardChest = "prize";
    const string Portal = "portal03";

    /// <summary>Relative to the centre of the camp.</summary>
    static readonly Vector2 portalPosition = new(0, 5);

    /// <summary>Where players arrive in the camp: beside the fire in its centre, so that the exit isn't behind the buttons of the window.</summary>
    static readonly Vector2 campPosition = DungeonRoom.Camp.Size.Middle - new Vector2(1.5f, 1.5f);

    readonly DungeonRunRecord record = room.Record.Part<DungeonRunRecord>("cellar");

    /// <summary>Characters that have finished the run. Some of them are still looking at their results.</summary>
    readonly HashSet<ulong> finished = [];

    /// <summary>The players who are waiting at an exit for the rest of the team.</summary>
    readonly Dictionary<Player, Departure> departures = [];

    /// <summary>What the players have read last: how many seconds they have until the team moves on.</summary>
    int shownSeconds;

    DungeonFloor floor = CreateFloor(room.Record.Part<DungeonRunRecord>("cellar"));
    DungeonRoom currentRoom = DungeonRoom.Camp;
    Terrain? terrain;

    /// <summary>Whether the owner has chosen another run, but joins the current one because others are still playing.</summary>
    bool mustChoiceWait;

    public override void Start()
    {
        // Clients receive the room's type before they join it.
        if (record.Chamber == DungeonRoom.Camp.Id)
            Room.Type = WorldType.WorldCamp;
        Room.On(ClientMessageID.ClientRoguelikeEnterDoor, Client_Roguelike_EnterDoor.Parser, (player, request) =>
            GoThroughDoor(player, (Side)request.Door));
        Room.On(ClientMessageID.ClientRoguelikeChooseFloor, Client_Roguelike_Choose_Floor.Parser, (_, _) => OpenPortal());
        vitals.Respawned += ReturnToEntry;
        RegisterRequests();
    }

    public override void Populate()
    {
        var savedRoom = floor.Find(record.Chamber) ?? DungeonRoom.Camp;
        BecomeRoom(savedRoom, savedRoom.Size.Middle);

        // A query, because the saved enemies must belong to the same moment as the wounds of the players and the loot.
        record.Enemies = All.Where(static enemy => !enemy.IsDead).Select(static enemy =>
            new EnemyRecord(enemy.Kind.Prefab, enemy.Home.X, enemy.Home.Y, enemy.Health));
    }

    public override Terrain Terrain => terrain!;

    bool IsInCamp => currentRoom == DungeonRoom.Camp;

    bool IsFrozen => !IsInCamp && Dungeons.Find(record.Dungeon).IsFrozen;

    int EnemiesLeft => All.Count(static enemy => !enemy.IsDead);

    CreatureKind Boss => DungeonRules.Instance.Lords[Dungeons.Find(record.Dungeon).BossOn(record.Floor)];

    /// <summary>
    /// Starts a new run if the owner has chosen another dungeon or difficulty, or has finished the last run. While guests are still playing,
    /// the run goes on, unless they are in the owner's team, which has agreed to the choice.
    /// </summary>
    public override void SetUp(Player player)
    {
        if (Room.Realm.Players.Find(Room.Owner) is not { } owner || player.Role != owner && IsPlaying(owner))
            return;
        var chosen = Dungeons.ChosenBy(owner);
        bool isChosen = chosen == (record.Dungeon, record.Level);
        var guests = Room.Realm.PlayersOnline.Where(role => role != owner && IsPlaying(role));
        bool startsOver = isChosen ? record.IsOver && !guests.Any() : guests.All(role => Room.Realm.Teams.Leads(Room.Owner, role.Card.RoleId));
        mustChoiceWait = !isChosen && !startsOver;
        if (!startsOver)
            return;
        (record.Dungeon, record.Level) = chosen;
        StartOver();
    }

    /// <summary>Includes players who are loading the next room or reconnecting. Those without a position have only just arrived.</summary>
    bool IsPlaying(RoleRecord role) => role.Room == Room.Id && role is not { X: 0, Z: 0 } && !finished.Contains(role.Card.RoleId);

    IEnumerable<CreatureKind> EnemyKinds => DungeonRules.Instance.Foes.Values.Append(Boss);

    public override IEnumerable<string> Preload() => EnemyKinds.Select(static kind => kind.Prefab);

    /// <summary>Newcomers to a run arrive in the centre or, in the camp, beside the fire. Guests stand beside the owner.</summary>
    public override void Prepare(Player player)
    {
        ulong role = player.RoleId;
        float aside = role == Room.Owner ? 0 : role % 2 == 0 ? 1 : -1;
        if (player.Role is { X: 0, Z: 0 } || !record.Won.ContainsKey(role))
            player.Role.SetPosition((IsInCamp ? campPosition : currentRoom.Size.Middle) + new Vector2(aside, 0));
    }

    public override void Enter(Player player)
    {
        ulong role = player.RoleId;
        finished.Remove(role);
        record.IsOver &= role != Room.Owner; // The owner has returned to friends who are still playing.
        if (record.Won.TryAdd(role, []) && role != Room.Owner)
        {
            // Guests get no rewards for floors that were finished before they came.
            foreach (var done in record.Floors.Values)
                done.Rewarded.Add(role);
        }
        itemsAtStart[role] = Subtract(Inventory.CountEverything(player.Role), record.Won[role]);
        if (!IsInCamp)
            SendRoom(player);
        player.Send(ServerMessageID.ServerWorldMoistureNtf, new Server_World_Moisture_Ntf
        {
            WorldMoisture = new WorldMoisture { PrecipType = currentRoom.IsWet ? "rain" : "none" },
        });
        if (role != Room.Owner)
            Room.Realm.SetVisited(Room.Id, isVisited: true);
        else if (mustChoiceWait)
            player.ShowMessage(OthersArePlaying);
        mustChoiceWait &= role != Room.Owner;
    }

    void SendRoom(Player player)
    {
        DungeonRoom[] visited = [.. floor.Rooms.Where(dungeonRoom => record.Seen.Contains(dungeonRoom.Id))];
        player.Send(ServerMessageID.ServerRoguelikeAimId, new Server_Roguelike_AimID
        {
            Room = currentRoom.Describe(),
            Path = { visited.Select(dungeonRoom => dungeonRoom.Describe()) },
            NextRoom =
            {
                currentRoom.Neighbours.Select(neighbour =>
                    new rogueLike_next_room { Doordir = (uint)neighbour.Key, Roomtype = (uint)neighbour.Value.Kind }),
            },
            MinimapData = { visited.Select(DescribeIcons) },
            Envlist = { currentRoom.IsWet ? [Wet] : [] },
        });
        SendDoors(player);
        if (currentRoom.Kind == DungeonRoomKind.Boss && !currentRoom.IsDone)
            player.Send(ServerMessageID.ServerInstanceTeamBossSpawnNtf, new Server_Instance_Team_Boss_Spawn_Ntf { Prefab = Boss.Prefab });
    }

    /// <summary>Everyone in the room gets the experience.</summary>
    public override void OnKilled(Creature creature, Player killer)
    {
        ulong role = killer.RoleId;
        record.Fallen[role] = record.Fallen.GetValueOrDefault(role) + 1;
        int points = Scale(currentRoom.Kind == DungeonRoomKind.Boss ? ExperiencePerEnemy * BossFactor : ExperiencePerEnemy);
        record.Experience += points;
        foreach (var player in Room.Players)
            Experience.Gain(player, points);
        if (EnemiesLeft == 0)
            FinishRoom();
        foreach (var player in Room.Players)
            SendDoors(player);
    }

    public override void OnHit(Player attacker)
    {
        record.Fighters.Add(attacker.RoleId);
        Room.Save();
    }

    public override void Leave(Player player)
    {
        ulong role = player.RoleId;

        // Without a position, the owner's next visit starts a new run, even if they lost the connection after finishing this one.
        if (record.IsOver && role == Room.Owner)
            player.Role.SetPosition(default);
        if (itemsAtStart.Remove(role, out var items))
            record.Won[role] = Subtract(Inventory.CountEverything(player.Role), items);
    }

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

    public override void Tick(double seconds)
    {
        base.Tick(seconds);
        if (IsInCamp && structures.Find(Portal) is { } portal)
        {
            foreach (var player in Room.Players.Where(player => IsAt(player, portal.Position, PortalReach)))
                WaitAt(player, portal.Position, PortalReach, () => MoveTo(floor.Entry, floor.Entry.Size.Middle, isSame: false));
        }
        MoveOn();
    }

    /// <summary>
    /// It is enough that the player's path came close to the exit: until the client reports the next position, the server lets the player walk
    /// on, past the exit.
    /// </summary>
    bool IsAt(Player player, Vector2 exit, float reach) => player.DistanceTo(exit, Room.Now) < reach;

    /// <summary>The others have some time to finish what they are doing.</summary>
    void WaitAt(Player player, Vector2 exit, float reach, Action moveOn)
    {
        if (player.IsGhost || departures.GetValueOrDefault(player)?.Exit == exit)
            return;
        departures[player] = new Departure(exit, reach, moveOn, Room.Now + TimeToGather);
    }

    /// <summary>Takes the team through an exit when everybody is there, or when a player has waited there long enough.</summary>
    void MoveOn()
    {
        foreach (var (player, next) in departures.ToArray())
        {
            if (player.IsGhost || !Room.Players.Contains(player) || !IsAt(player, next.Exit, next.Reach))
            {
                departures.Remove(player);
            }
            else if (Room.Now >= next.Until || Room.Players.All(other => IsAt(other, next.Exit, next.Reach)))
            {
                next.MoveOn();
                return;
            }
        }
        ShowCountdown();
    }

    void ShowCountdown()
    {
        int seconds = departures.Count == 0 ? 0 : (int)Math.Ceiling(departures.Values.Min(static next => next.Until) - Room.Now);
        if (seconds == shownSeconds)
            return;
        shownSeconds = seconds;
        foreach (var player in seconds > 1 ? Room.Players : [])
            player.ShowMessage(TeamMovesOn, $"{seconds}");
    }

    /// <summary>Starts another run. Guests who are still in the dungeon take part in it.</summary>
    void StartOver()
    {
        StoreRoom();
        ReturnItems(record.ClearFloor());
        record.StartOver(Room.Now);
        likes.Clear();
        itemsAtStart.Clear();
        EnterFloor(isSame: false);
    }

    /// <summary>Restarts the floor, with all its enemies.</summary>
    void ResetFloor()
    {
        StoreRoom();
        ReturnItems(record.ClearFloor());
        vitals.ReviveAll();
        EnterFloor(isSame: true);
    }

    void EnterFloor(bool isSame)
    {
        floor = CreateFloor(record);
        EnterRoom(floor.Entry, floor.Entry.Size.Middle, isSame);
    }

    /// <summary>The same record always gives the same floor.</summary>
    static DungeonFloor CreateFloor(DungeonRunRecord record)
    {
        var newFloor = new DungeonFloor(record.Floor, record.Seed + record.Floor);
        foreach (var dungeonRoom in newFloor.Rooms)
            dungeonRoom.IsDone |= record.Done.Contains(dungeonRoom.Id);
        return newFloor;
    }

    /// <summary>All players arrive side by side on the screen, because players who stand behind each other are hard to see.</summary>
    /// <param name="isSame">Whether the clients can keep the room that they have loaded.</param>
    void EnterRoom(DungeonRoom next, Vector2 position, bool isSame)
    {
        // The players leave first. Otherwise, they could see the next room's furniture appear in the old one.
        Player[] players = [.. Room.Players];
        Array.ForEach(players, Room.Leave);
        ClearRoom();
        BecomeRoom(next, position);
        int inward = Math.Sign(next.Size.Middle.X - position.X);
        foreach (var (index, player) in players.Index())
        {
            // In a row away from the side wall, or else by turns to the right and left.
            int place = inward != 0 ? index * inward : index % 2 == 0 ? -index / 2 : index / 2 + 1;
            Room.Reenter(player, position + Vector2.UnitX * place * PlayerMovement.PlayerDistance, isSame);
        }
    }

    void BecomeRoom(DungeonRoom next, Vector2 position)
    {
        currentRoom = next;
        departures.Clear();
        Room.Type = IsInCamp ? WorldType.WorldCamp : WorldType.WorldRoguelikeServer;
        Room.DungeonId = record.Dungeon;
        Room.MapData = DungeonMap.Draw(next.Size, IsFrozen ? Ground.FrozenCellar : Ground.Cellar);
        Room.Terrain = new Lazy<Terrain>(DungeonMap.CreateTerrain(next.Size, withDoors: true));
        terrain = DungeonMap.CreateTerrain(next.Size, withDoors: false);
        vitals.Portals = [position];
        record.Seen.Add(next.Id);
        record.Chamber = next.Id;
        Furnish(position);
        Room.Save();
    }

    /// <summary>Restores what was in the room the last time, or furnishes a new room.</summary>
    void Furnish(Vector2 entry)
    {
        if (record.Things.Remove(currentRoom.Id, out var records))
            records.ForEach(structures.Add);
        else if (structures.All.Count == 0)
            AddFurniture();
        if (record.Lying.Remove(currentRoom.Id, out var droppedItems))
            droppedItems.ForEach(inventory.PlaceOnGround);
        shop.AddItems(currentRoom);
        if (currentRoom.IsDone)
            return;
        Creature[] savedEnemies = [.. record.Enemies.SelectMany(Restore)];
        Spawn(savedEnemies.Length > 0 ? savedEnemies : CreateEnemies(entry));
    }

    /// <returns>Nothing if the designers have removed the kind.</returns>
    IEnumerable<Creature> Restore(EnemyRecord enemy) => EnemyKinds.Where(kind => kind.Prefab == enemy.Prefab).Select(kind =>
    {
        var creature = new Creature(Scale(kind), new Vector2(enemy.X, enemy.Z), heading: 180);
        creature.RestoreHealth(enemy.Health, Room.Now);
        return creature;
    });

    void AddFurniture()
    {
        var (middle, half) = (currentRoom.Size.Middle, currentRoom.Size.Half);
        foreach (var piece in DungeonRules.Instance.FurnitureOf(currentRoom.Kind, record.Seed + record.Floor + currentRoom.Id))
        {
            string kind = IsFrozen ? DungeonRules.Instance.Frozen.GetValueOrDefault(piece.Is, piece.Is) : piece.Is;
            structures.Add(StructureRecord.At(kind, middle + new Vector2(piece.X, piece.Y) * half));
        }
        if (currentRoom.Kind == DungeonRoomKind.Lucky)
            PlaceReward();
    }

    /// <summary>There are more enemies on lower floors.</summary>
    IEnumerable<Creature> CreateEnemies(Vector2 entry)
    {
        const int usualCount = 2;
        const int maxCount = 6;

        // How far from the middle of the room they appear. 1 is the wall.
        const float spread = 0.7f;
        var (middle, half) = (currentRoom.Size.Middle, currentRoom.Size.Half);
        if (currentRoom.Kind == DungeonRoomKind.Boss)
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
        enemy with { Health = Scale(enemy.Health), Fight = enemy.Fight! with { Damage = Scale(enemy.Fight.Damage) } };

    /// <summary>Each level of difficulty above the first adds half of the original value.</summary>
    int Scale(int value) => value * (record.Level + 1) / 2;

    /// <summary>Players who are here, still loading, or have fought here before they were disconnected.</summary>
    IEnumerable<ulong> RewardReceivers => Room.ConnectedPlayers.Select(player => player.RoleId).Union(record.Fighters).Except(finished);

    /// <summary>Places a chest with a share for each player. Higher difficulties give more.</summary>
    /// <returns>The items in a share.</returns>
    Stack[] PlaceReward()
    {
        var dungeon = Dungeons.Find(record.Dungeon);
        Stack[] items = [.. Enumerable.Range(0, record.Level).SelectMany(_ => dungeon.RandomReward()).Select((item, index) =>
            new Stack { Kind = item.Key, Count = item.Value, Place = index + 1 })];
        var (middle, half) = (currentRoom.Size.Middle, currentRoom.Size.Half);
        var position = middle + new Vector2(0, Math.Min(half.Y / 2, half.Y - ChestDistance));

        // Players couldn't reach items under the chest, so what the boss has dropped there is moved to the chest's edge.
        float radius = StructureKind.Of(RewardChest).Room / 100f;
        foreach (var item in inventory.Collect(item => Vector2.Distance(new Vector2(item.X, item.Z) / 100, position) < radius))
            inventory.PlaceOnGround(item with { Z = (int)((position.Y - radius) * 100) });
        structures.Add(StructureRecord.At(RewardChest, position) with
        {
            Shares = RewardReceivers.ToDictionary(role => role, _ => items.Select(item => item with { }).ToList()),
        });
        return items;
    }

    /// <summary>All enemies are dead, so the doors open.</summary>
    void FinishRoom()
    {
        currentRoom.IsDone = true;
        record.Done.Add(currentRoom.Id);
        if (currentRoom.Kind == DungeonRoomKind.Boss)
        {
            record.Bosses++;
            Room.Broadcast(ServerMessageID.ServerInstanceTeamBossDeadNtf, new Server_Instance_Team_Boss_Dead_Ntf { Prefab = Boss.Prefab });
            Room.Broadcast(ServerMessageID.ServerInstanceTeamBossDrop, new Server_Instance_Team_Boss_Drop
            {
                ChanceLoot = { PlaceReward().Select(item => Dungeons.Describe(item.Kind, item.Count)) },
                SetLoot = { Boss.Drops.Select(item => Dungeons.Describe(item.Key, item.Value)) },
            });
            foreach (ulong role in RewardReceivers)
                dungeons.MarkPassed(role, record.Dungeon);
            foreach (var player in Room.Players)
            {
                dungeons.SendDungeons(player);
                SendRun(player);
            }
        }
        Room.Save();
    }

    void SendDoors(Player player) => player.Send(ServerMessageID.ServerRoguelikeAimIdDoorStatus, new Server_Roguelike_AimID_Door_Status
    {
        Doorup = IsOpen(Side.Up), Doordown = IsOpen(Side.Down), Doorleft = IsOpen(Side.Left), Doorright = IsOpen(Side.Right),
        Roomfinish = currentRoom.IsDone, NeedKill = (uint)EnemiesLeft,
    });

    bool IsOpen(Side side) => currentRoom.IsDone
        && (currentRoom.Neighbours.ContainsKey(side) || currentRoom.Gate == side && currentRoom.Kind == DungeonRoomKind.Exit);

    void GoThroughDoor(Player player, Side side)
    {
        var exit = currentRoom.Size.DoorAt(side);
        if (!IsOpen(side) || !IsAt(player, exit, DoorReach))
            return;
        WaitAt(player, exit, DoorReach, () =>
        {
            if (currentRoom.Neighbours.TryGetValue(side, out var next))
            {
                var door = next.Size.DoorAt(DungeonFloor.Opposite(side));
                MoveTo(next, door + Vector2.Normalize(next.Size.Middle - door) * ArrivalDistance, isSame: true);
            }
            else
            {
                MoveTo(DungeonRoom.Camp, campPosition, isSame: false);
            }
        });
    }

    /// <summary>
    /// Called when a dead player hasn't waited for help and was revived where the team entered the room. If all others are dead, too, they
    /// are revived, and the team returns to the floor's entrance.
    /// </summary>
    void ReturnToEntry(Player player)
    {
        if (IsInCamp || currentRoom == floor.Entry || Room.Players.Any(other => other != player && !other.IsGhost))
            return;
        vitals.ReviveAll();
        MoveTo(floor.Entry, floor.Entry.Size.Middle, isSame: true);
    }

    /// <param name="isSame">See <see cref="EnterRoom"/>.</param>
    void MoveTo(DungeonRoom next, Vector2 position, bool isSame)
    {
        StoreRoom();
        if (next == DungeonRoom.Camp)
        {
            ReturnItems(record.ClearFloor());
            record.FinishFloor(Room.Now);
            floor = CreateFloor(record);
        }
        EnterRoom(next, position, isSame);
    }

    /// <summary>
    /// Divides what enemies have dropped among the players who have fought them. What doesn't fit into their bags stays on the ground.
    /// </summary>
    void ShareLoot()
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

    /// <summary>Saves the structures and items of the room before the players leave it, except portals.</summary>
    void StoreRoom()
    {
        ShareLoot();
        record.Things[currentRoom.Id] = [.. structures.All.Select(structure => structure.Record).Where(structure => structure.Kind != Portal)];
        record.Lying[currentRoom.Id] = [.. inventory.Collect(static _ => true)];
    }

    void ClearRoom()
    {
        foreach (var structure in structures.All.ToArray())
            structures.Remove(structure);
        shop.RemoveItems();
        record.Fighters.Clear();
        RemoveAll();
    }

    /// <summary>Chests are shown on the map.</summary>
    rogueLike_minimap_data DescribeIcons(DungeonRoom dungeonRoom)
    {
        var middle = dungeonRoom.Size.Middle * 100;
        var records = dungeonRoom == currentRoom ? structures.All.Select(structure => structure.Record)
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
            structures.Add(StructureRecord.At(Portal, currentRoom.Size.Middle + portalPosition));
    }

    /// <param name="Until">When the player stops waiting and all move on, see <see cref="Room.Now"/>.</param>
    sealed record Departure(Vector2 Exit, float Reach, Action MoveOn, double Until);
}

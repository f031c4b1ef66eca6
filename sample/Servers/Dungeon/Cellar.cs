using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// A way down through the cellar below the forest, floor by floor. Who goes down is in one chamber of it at a time, and each of them
/// takes place in the same room of the world. Between the floors lies a camp.
/// </summary>
sealed partial class Cellar : Dwellers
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
    const int ForFoe = 10;
    const int ForBoss = 10;

    /// <summary>As clients number what is special about a chamber: water drips from above.</summary>
    const uint Wet = 1;

    const string Prize = "prize";
    const string Portal = "portal03";

    /// <summary>From the middle of the camp.</summary>
    static readonly Vector2 portalPlace = new(0, 5);

    /// <summary>Where one comes into the camp: in its middle is the fire.</summary>
    static readonly Vector2 campPlace = Chamber.Camp.Size.Middle - new Vector2(4, 3);

    readonly Room room;
    readonly Belongings belongings;
    readonly Structures structures;
    readonly Market market;
    readonly Vitals vitals;
    readonly MailDelivery mail;
    readonly CellarRecord record;

    /// <summary>Roles that have hit a foe in the chamber.</summary>
    readonly HashSet<ulong> fighters = [];

    Floor floor;
    Chamber here;
    Terrain land;
    Vector2 arrival;
    bool isFurnished;

    /// <summary>Somebody has come along with its owner, and that is noted.</summary>
    bool isVisited;

    /// <summary>So many foes.</summary>
    int left;

    public Cellar(Room room, Belongings belongings, Structures structures, Market market, Vitals vitals, MailDelivery mail) : base(room)
    {
        (this.room, this.belongings, this.structures, this.market) = (room, belongings, structures, market);
        (this.vitals, this.mail) = (vitals, mail);
        record = room.Record.Part<CellarRecord>("cellar");
        floor = Dig();
        here = floor.Find(record.Chamber) ?? Chamber.Camp;
        LayGround();
        room.On(ClientMessageID.ClientRoguelikeEnterDoor, Client_Roguelike_EnterDoor.Parser, (player, request) =>
            Pass(player, (Side)request.Door));
        room.On(ClientMessageID.ClientRoguelikeChooseFloor, Client_Roguelike_Choose_Floor.Parser, (_, _) => OpenPortal());
        vitals.CameBack += Withdraw;
        AnswerAll();
    }

    public override Terrain Land => land;

    bool InCamp => here == Chamber.Camp;

    bool IsFrozen => !InCamp && Dungeons.Find(record.Dungeon).IsFrozen;

    Kind Boss => CellarRules.Instance.Lords[Dungeons.Find(record.Dungeon).Lord];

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
        BeginAnew();
    }

    public override IEnumerable<string> Preload() => CellarRules.Instance.Foes.Values.Append(Boss).Select(kind => kind.Prefab);

    /// <summary>
    /// Who comes from elsewhere stands in the middle, or by the fire, and so does everybody at the top. Nobody covers the owner.
    /// </summary>
    public override void Prepare(Player player)
    {
        ulong role = player.Role.Card.RoleId;
        if (player.Role is not { X: 0, Z: 0 } && record.Won.ContainsKey(role))
            return;
        float aside = role == room.Owner ? 0 : role % 2 == 0 ? 1 : -1;
        player.Role.Put((InCamp ? campPlace : here.Size.Middle) + new Vector2(aside, 0));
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
        brought[player.Role.Card.RoleId] = Belongings.CountAllOwn(player.Role);
        if (!InCamp)
            TellChamber(player);
        if (record.Victors.Remove(player.Role.Card.RoleId))
        {
            Dungeons.Pass(player, record.Dungeon, room.UnixTime);
            room.Save();
        }
        player.Send(ServerMessageID.ServerWorldMoistureNtf, new Server_World_Moisture_Ntf
        {
            WorldMoisture = new WorldMoisture { PrecipType = here.IsWet ? "rain" : "none" },
        });
        if (isVisited || player.Role.Card.RoleId == room.Owner)
            return;
        room.Realm.Note(room.Id, isVisited: true);
        isVisited = true;
    }

    void TellChamber(Player player)
    {
        Chamber[] seen = [.. floor.Chambers.Where(chamber => record.Seen.Contains(chamber.Number))];
        player.Send(ServerMessageID.ServerRoguelikeAimId, new Server_Roguelike_AimID
        {
            Room = here.Describe(),
            Path = { seen.Select(chamber => chamber.Describe()) },
            NextRoom = { here.Ways.Select(way => new rogueLike_next_room { Doordir = (uint)way.Key, Roomtype = (uint)way.Value.Kind }) },
            MinimapData = { seen.Select(Mark) },
            Envlist = { here.IsWet ? [Wet] : [] },
        });
        TellDoors(player);
        if (here.Kind == ChamberKind.Boss && !here.IsDone)
            player.Send(ServerMessageID.ServerInstanceTeamBossSpawnNtf, new Server_Instance_Team_Boss_Spawn_Ntf { Prefab = Boss.Prefab });
    }

    /// <summary>All who are there learn from it.</summary>
    public override void Lose(Creature creature, Player by)
    {
        ulong role = by.Role.Card.RoleId;
        record.Fallen[role] = record.Fallen.GetValueOrDefault(role) + 1;
        int points = Harder(here.Kind == ChamberKind.Boss ? ForFoe * ForBoss : ForFoe);
        record.Experience += points;
        foreach (var player in room.Players)
            Experience.Gain(player, points);
    }

    public override void Suffer(Player by) => fighters.Add(by.Role.Card.RoleId);

    public override void Leave(Player player)
    {
        ulong role = player.Role.Card.RoleId;

        // Who has had enough doesn't come back to where he was, even if he has only lost his line.
        if (record.IsOver && role == room.Owner)
            player.Role.Put(default);
        if (!brought.ContainsKey(role))
            return;
        record.Won[role] = WonBy(player.Role);
        brought.Remove(role);
    }

    /// <summary>Whoever came along with the owner may find no way back to what he has left.</summary>
    public override void ShutDown()
    {
        var left = record.Things.Values.SelectMany(static things => things).SelectMany(thing => thing.TakeFromGuests(room.Owner)).ToList();
        foreach (var lying in record.Lying.Values)
        {
            left.AddRange(lying.Where(one => one.IsGuests(room.Owner)).Select(static one => (one.By, one.What)));
            lying.RemoveAll(one => one.IsGuests(room.Owner));
        }
        GiveBack([.. left]);
        structures.GiveBackToGuests();
    }

    public override void Tick(double seconds)
    {
        base.Tick(seconds);
        int alive = All.Count(foe => !foe.IsDead);
        if (alive != left)
        {
            left = alive;
            if (alive == 0)
                Finish();
            foreach (var player in room.Players)
                TellDoors(player);
        }
        if (InCamp && structures.Find(Portal) is { } portal
            && room.Players.Any(player => Vector2.Distance(player.PositionAt(room.Now), portal.Position) < PortalReach))
            Go(floor.Entry, floor.Entry.Size.Middle, isSame: false);
    }

    /// <summary>Who is still there comes along.</summary>
    void BeginAnew()
    {
        Clear();
        GiveBack(record.BeginAnew(room.Now));
        likes.Clear();
        brought.Clear();
        floor = Dig();
        here = floor.Entry;
        LayGround();
        isFurnished = false;
        foreach (var player in room.Players.ToArray())
            room.Reenter(player, here.Size.Middle, isSame: false);
    }

    /// <summary>The same record always gives the same floor.</summary>
    Floor Dig()
    {
        var dug = new Floor(record.Floor, record.Seed + record.Floor);
        foreach (var chamber in dug.Chambers)
            chamber.IsDone |= record.Done.Contains(chamber.Number);
        return dug;
    }

    /// <summary>The room has the ground of the chamber that the players are in.</summary>
    [MemberNotNull(nameof(land))]
    void LayGround()
    {
        room.Type = InCamp ? WorldType.WorldCamp : WorldType.WorldRoguelikeServer;
        room.MapData = CellarMap.Draw(here.Size, IsFrozen ? Ground.FrozenCellar : Ground.Cellar);
        room.Terrain = new Lazy<Terrain>(CellarMap.Land(here.Size, withDoors: true));
        land = CellarMap.Land(here.Size, withDoors: false);
        arrival = here.Size.Middle;
        vitals.Portals = [arrival];
        record.Seen.Add(here.Number);
        record.Chamber = here.Number;
        room.Save();
    }

    /// <summary>What stood there last may have been put there again already.</summary>
    void Furnish()
    {
        isFurnished = true;
        if (record.Things.Remove(here.Number, out var things))
            things.ForEach(structures.SetUp);
        else if (structures.All.Count == 0)
            FurnishAnew();
        if (record.Lying.Remove(here.Number, out var lying))
            lying.ForEach(belongings.Lay);
        market.LayOut(here);
        if (!here.IsDone)
            Settle(Foes());
        left = All.Count;
    }

    void FurnishAnew()
    {
        var (middle, half) = (here.Size.Middle, here.Size.Half);
        foreach (var one in CellarRules.Instance.FurnitureOf(here.Kind, record.Seed + record.Floor + here.Number))
        {
            string kind = IsFrozen ? CellarRules.Instance.Frozen.GetValueOrDefault(one.Is, one.Is) : one.Is;
            structures.SetUp(StructureRecord.At(kind, middle + new Vector2(one.X, one.Y) * half));
        }
        if (here.Kind == ChamberKind.Lucky)
            PutPrize();
    }

    /// <summary>The deeper, the more of them.</summary>
    IEnumerable<Creature> Foes()
    {
        const int usual = 2;
        const int most = 6;
        var (middle, half) = (here.Size.Middle, here.Size.Half);
        if (here.Kind == ChamberKind.Boss)
        {
            yield return new Creature(Harder(Boss), middle + new Vector2(0, half.Y / 3), 180);
            yield break;
        }
        var kinds = CellarRules.Instance.Foes.Values.ToArray();
        for (int wanted = Math.Min(usual + Random.Next(2) + record.Floor / 2, most); wanted > 0;)
        {
            var kind = kinds[Random.Next(kinds.Length)];
            var place = middle + new Vector2(Random.NextSingle() * 2 - 1, Random.NextSingle() * 2 - 1) * half * 0.7f;
            if (!land.IsFree(place, kind.Room) || Vector2.Distance(place, arrival) < FarFromDoor)
                continue;
            wanted--;
            yield return new Creature(Harder(kind), place, Random.Next(360));
        }
    }

    Kind Harder(Kind foe) =>
        foe with { Health = Harder(foe.Health), Fight = foe.Fight! with { Damage = Harder(foe.Fight.Damage) } };

    /// <summary>With each level it is half as much again.</summary>
    int Harder(int value) => value * (record.Level + 1) / 2;

    /// <summary>Who is there, or on the way, or has fought.</summary>
    IEnumerable<ulong> Takers => room.ConnectedPlayers.Select(player => player.Role.Card.RoleId).Union(fighters);

    /// <summary>The harder it is, the more lies there, for each of them.</summary>
    /// <returns>What one can win there.</returns>
    Stack[] PutPrize()
    {
        var dungeon = Dungeons.Find(record.Dungeon);
        Stack[] things = [.. Enumerable.Range(0, record.Level).SelectMany(_ => dungeon.AnyPrize()).Select((good, place) =>
            new Stack { Kind = good.Key, Count = good.Value, Place = place + 1 })];
        structures.SetUp(StructureRecord.At(Prize, here.Size.Middle + new Vector2(0, here.Size.Half.Y / 2)) with
        {
            Shares = Takers.ToDictionary(role => role, _ => things.Select(thing => thing with { }).ToList()),
        });
        return things;
    }

    /// <summary>Nobody is left who would keep the players there.</summary>
    void Finish()
    {
        here.IsDone = true;
        record.Done.Add(here.Number);
        if (here.Kind == ChamberKind.Boss)
        {
            record.Bosses++;
            room.Broadcast(ServerMessageID.ServerInstanceTeamBossDeadNtf, new Server_Instance_Team_Boss_Dead_Ntf { Prefab = Boss.Prefab });
            room.Broadcast(ServerMessageID.ServerInstanceTeamBossDrop, new Server_Instance_Team_Boss_Drop
            {
                ChanceLoot = { PutPrize().Select(thing => Dungeons.Describe(thing.Kind, thing.Count)) },
                SetLoot = { Boss.Drops.Select(good => Dungeons.Describe(good.Key, good.Value)) },
            });
            foreach (var player in room.Players)
            {
                Dungeons.Pass(player, record.Dungeon, room.UnixTime);
                Tell(player);
            }
            record.Victors.UnionWith(Takers.Except(room.Players.Select(player => player.Role.Card.RoleId)));
        }
        room.Save();
    }

    void TellDoors(Player player) => player.Send(ServerMessageID.ServerRoguelikeAimIdDoorStatus, new Server_Roguelike_AimID_Door_Status
    {
        Doorup = IsOpen(Side.Up), Doordown = IsOpen(Side.Down), Doorleft = IsOpen(Side.Left), Doorright = IsOpen(Side.Right),
        Roomfinish = here.IsDone, NeedKill = (uint)left,
    });

    bool IsOpen(Side side) => here.IsDone && (here.Ways.ContainsKey(side) || here.Gate == side && here.Kind == ChamberKind.Exit);

    /// <summary>
    /// Somebody walks through a door. All go with him. Since his last word he may have walked on, against what is behind it.
    /// </summary>
    void Pass(Player player, Side side)
    {
        if (!IsOpen(side) || player.Walk.DistanceTo(here.Size.DoorAt(side), room.Now) > DoorReach)
            return;
        if (here.Ways.TryGetValue(side, out var next))
        {
            var door = next.Size.DoorAt(Floor.Opposite(side));
            Go(next, door + Vector2.Normalize(next.Size.Middle - door) * Step, isSame: true);
        }
        else
        {
            Go(Chamber.Camp, campPlace, isSame: false);
        }
    }

    /// <summary>
    /// Somebody has fallen, and doesn't wait for help. His friends fight on, and he comes back where they came in. When none of them
    /// stands any more, all get up at the way into the floor.
    /// </summary>
    void Withdraw(Player player)
    {
        if (here == floor.Entry || room.Players.Any(other => other != player && !other.IsGhost))
            return;
        vitals.ReviveAll();
        Go(floor.Entry, floor.Entry.Size.Middle, isSame: true);
    }

    /// <param name="isSame">Their clients are in the cellar, and need only change the chamber.</param>
    void Go(Chamber next, Vector2 place, bool isSame)
    {
        ShareLoot();
        Clear();
        here = next;
        if (InCamp)
        {
            GiveBack(record.EndFloor(room.Now));
            floor = Dig();
        }
        Arrive(place, isSame);
    }

    /// <summary>All its foes are there again.</summary>
    void ResetFloor()
    {
        ShareLoot();
        Clear();
        vitals.ReviveAll();
        GiveBack(record.LeaveFloor());
        floor = Dig();
        here = floor.Entry;
        Arrive(here.Size.Middle, isSame: true);
    }

    void Arrive(Vector2 place, bool isSame)
    {
        LayGround();
        arrival = place;
        vitals.Portals = [arrival];
        Furnish();

        // Side by side, and none of them in the door.
        var way = here.Size.Middle - place;
        var aside = way == Vector2.Zero ? Vector2.UnitX : Vector2.Normalize(new Vector2(-way.Y, way.X));
        foreach (var (number, player) in room.Players.ToArray().Index())
            room.Reenter(player, place + aside * (number % 2 == 0 ? -number / 2 : number / 2 + 1), isSame);
    }

    /// <summary>What foes have dropped is for those who have fought them. What they can't carry stays there.</summary>
    void ShareLoot()
    {
        var takers = room.Players.Where(player => fighters.Contains(player.Role.Card.RoleId)).ToArray();
        if (takers.Length == 0)
            return;
        int next = 0;
        foreach (var loot in room.Entities.OfType<Dropped>().Where(static dropped => dropped.Record is { IsNew: true, By: 0 }).ToArray())
            belongings.PickUp(takers[next++ % takers.Length], loot);
    }

    /// <summary>Nobody comes back to what somebody has left behind: he gets it himself, or in a letter.</summary>
    void GiveBack((ulong Role, Stack What)[] left)
    {
        foreach (var (role, things) in left.GroupBy(one => one.Role, one => one.What).Select(own => (own.Key, own.ToList())))
        {
            if (room.Players.FirstOrDefault(player => player.Role.Card.RoleId == role) is { } owner)
                things.ForEach(thing => belongings.Give(owner, thing));
            mail.MailItems(role, things.Where(thing => thing.Count > 0));
        }
    }

    /// <summary>What stands and lies here is remembered. A portal leads down once.</summary>
    void Clear()
    {
        record.Things[here.Number] = [.. structures.All.Select(thing => thing.Record).Where(thing => thing.Kind != Portal)];
        foreach (var thing in structures.All.ToArray())
            structures.TakeAway(thing);
        record.Lying[here.Number] = belongings.ClearGround();
        market.PutAway();
        fighters.Clear();
        Forget();
    }

    /// <summary>Chests are on the map.</summary>
    rogueLike_minimap_data Mark(Chamber chamber)
    {
        var middle = chamber.Size.Middle * 100;
        var things = chamber == here ? structures.All.Select(thing => thing.Record) : record.Things.GetValueOrDefault(chamber.Number, []);
        return new rogueLike_minimap_data
        {
            Roomid = chamber.Number,
            IconList =
            {
                things.Where(thing => thing.Kind is Prize or "chest").Select(thing =>
                    new rogueLike_icon { X = thing.X - (int)middle.X, Z = thing.Z - (int)middle.Y, Iconname = "chest" }),
            },
        };
    }

    void OpenPortal()
    {
        if (InCamp && structures.Find(Portal) == null)
            structures.SetUp(StructureRecord.At(Portal, here.Size.Middle + portalPlace));
    }
}

using System.Diagnostics.CodeAnalysis;
using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>
/// A way down through the cellar below the forest, floor by floor. Who goes down is in one chamber of it at a time, and each of them
/// takes place in the same room of the world. Between the floors lies a camp.
/// </summary>
sealed class Cellar : Dwellers
{
    /// <summary>So near to a door one walks through it.</summary>
    const float DoorReach = 3.5f;

    /// <summary>Who has come through a door stands so far from it.</summary>
    const float Step = 2;

    /// <summary>How near to the portal one steps into it.</summary>
    const float PortalReach = 1.6f;

    /// <summary>Experience that a foe is worth; a boss is worth so many of them.</summary>
    const int ForFoe = 10;
    const int ForBoss = 10;

    /// <summary>Clients show what came of it all in stars.</summary>
    const int MostStars = 3;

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
    readonly CellarRecord record;
    Floor floor;
    Chamber here;
    Terrain land;
    bool isFurnished;

    /// <summary>Its owner has had enough. When all are gone, the next way down is another one.</summary>
    bool isOver;

    /// <summary>So many foes.</summary>
    int left;

    public Cellar(Room room, Belongings belongings, Structures structures, Market market) : base(room)
    {
        (this.room, this.belongings, this.structures, this.market) = (room, belongings, structures, market);
        record = room.Record.Part<CellarRecord>("cellar");
        floor = Dig();
        here = floor.Find(record.Chamber) ?? Chamber.Camp;
        LayGround();
        room.On(ClientMessageID.ClientRoguelikeEnterDoor, Client_Roguelike_EnterDoor.Parser, (player, request) =>
            Pass(player, (Side)request.Door));
        room.On(ClientMessageID.ClientRoguelikeInfoReq, Client_Roguelike_Info_Req.Parser, (player, _) =>
            player.Send(ServerMessageID.ServerRoguelikeInfo, new Server_Roguelike_Info { CurFloor = record.Floor }));
        room.On(ClientMessageID.ClientRoguelikeChooseFloor, Client_Roguelike_Choose_Floor.Parser, (_, _) => OpenPortal());
        room.On(ClientMessageID.ClientRoguelikeExit, Client_Roguelike_Exit.Parser, (player, _) => End(player));
    }

    public override Terrain Land => land;

    bool InCamp => here == Chamber.Camp;

    static Kind Boss => CellarRules.Instance.Foes[CellarRules.Instance.Boss];

    /// <summary>Who has chosen another way down begins there.</summary>
    public override IEnumerable<string> Expect()
    {
        if (room.Players.Count == 0 && room.Realm.Players.Find(room.Owner) is { } role && Dungeons.ChosenBy(role) is var chosen
            && chosen != (record.Dungeon, record.Level))
        {
            (record.Dungeon, record.Level) = chosen;
            structures.Begin();
            BeginAnew();
        }
        return CellarRules.Instance.Foes.Values.Select(kind => kind.Prefab);
    }

    /// <summary>Who comes from elsewhere stands in the middle.</summary>
    public override void Prepare(Player player)
    {
        if (player.Role is { X: 0, Z: 0 })
            player.Role.Put(here.Size.Middle);
    }

    public override void Enter(Player player)
    {
        if (!isFurnished)
            Furnish();
        record.Brought.TryAdd(player.Role.Card.RoleId, belongings.CountAll(player));
        if (InCamp)
            return;
        player.Send(ServerMessageID.ServerRoguelikeAimId, new Server_Roguelike_AimID
        {
            Room = here.Describe(),
            Path = { floor.Chambers.Where(chamber => record.Seen.Contains(chamber.Number)).Select(chamber => chamber.Describe()) },
            NextRoom = { here.Ways.Select(way => new rogueLike_next_room { Doordir = (uint)way.Key, Roomtype = (uint)way.Value.Kind }) },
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

    public override void Leave(Player player)
    {
        if (!isOver || room.Players.Count > 0)
            return;
        isOver = false;
        BeginAnew();
        player.Role.Put(here.Size.Middle);
    }

    public override void Live(double seconds)
    {
        base.Live(seconds);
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
            && room.Players.Any(player => Vector2.Distance(player.PlaceAt(room.Now), portal.Place) < PortalReach))
            Go(floor.Entry, floor.Entry.Size.Middle, isSame: false);
    }

    /// <summary>Nobody is there.</summary>
    void BeginAnew()
    {
        Clear();
        var left = record.BeginAnew(room.Now);
        floor = Dig();
        here = floor.Entry;
        LayGround();
        PutDown(left, here.Size.Middle);
        isFurnished = false;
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
        room.Ground = CellarMap.Draw(here.Size);
        room.Land = new Lazy<Terrain>(CellarMap.Land(here.Size, withDoors: true));
        land = CellarMap.Land(here.Size, withDoors: false);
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
        market.LayOut(here);
        if (!here.IsDone)
            Settle(Foes());
        left = All.Count;
    }

    void FurnishAnew()
    {
        var (middle, half) = (here.Size.Middle, here.Size.Half);
        foreach (var one in CellarRules.Instance.FurnitureOf(here.Kind))
            structures.SetUp(StructureRecord.At(one.Is, middle + new Vector2(one.X, one.Y) * half));
        if (here.Kind == ChamberKind.Lucky)
            PutPrize();
    }

    /// <summary>The deeper, the more of them.</summary>
    IEnumerable<Creature> Foes()
    {
        const int usual = 2;
        const int most = 6;
        var rules = CellarRules.Instance;
        var (middle, half) = (here.Size.Middle, here.Size.Half);
        if (here.Kind == ChamberKind.Boss)
        {
            yield return new Creature(Harder(Boss), middle + new Vector2(0, half.Y / 3), 180);
            yield break;
        }
        var kinds = rules.Foes.Where(foe => foe.Key != rules.Boss).Select(foe => foe.Value).ToArray();
        for (int wanted = Math.Min(usual + Random.Next(2) + record.Floor / 2, most); wanted > 0;)
        {
            var kind = kinds[Random.Next(kinds.Length)];
            var place = middle + new Vector2(Random.NextSingle() * 2 - 1, Random.NextSingle() * 2 - 1) * half * 0.7f;
            if (!land.IsFree(place, kind.Room))
                continue;
            wanted--;
            yield return new Creature(Harder(kind), place, Random.Next(360));
        }
    }

    Kind Harder(Kind foe) =>
        foe with { Health = Harder(foe.Health), Fight = foe.Fight! with { Damage = Harder(foe.Fight.Damage) } };

    /// <summary>With each level it is half as much again.</summary>
    int Harder(int value) => value * (record.Level + 1) / 2;

    /// <summary>The harder it is, the more lies there.</summary>
    /// <returns>What one can win there.</returns>
    Stack[] PutPrize()
    {
        var dungeon = Dungeons.Find(record.Dungeon);
        Stack[] things = [.. Enumerable.Range(0, record.Level).SelectMany(_ => dungeon.AnyPrize()).Select((good, place) =>
            new Stack { Kind = good.Key, Count = good.Value, Place = place + 1 })];
        structures.SetUp(StructureRecord.At(Prize, here.Size.Middle + new Vector2(0, here.Size.Half.Y / 2)) with { Things = [.. things] });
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
            room.Tell(ServerMessageID.ServerInstanceTeamBossDrop, new Server_Instance_Team_Boss_Drop
            {
                ChanceLoot = { PutPrize().Select(thing => Dungeons.Describe(thing.Kind, thing.Count)) },
                SetLoot = { Boss.Drops.Select(good => Dungeons.Describe(good.Key, good.Value)) },
            });
            foreach (var player in room.Players)
                Dungeons.Pass(player, record.Dungeon, room.Clock);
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

    /// <summary>The players take along what lies around. What stands there is there again when they come back.</summary>
    /// <param name="isSame">Their clients are in the cellar, and need only change the chamber.</param>
    void Go(Chamber next, Vector2 place, bool isSame)
    {
        foreach (var dropped in room.All.OfType<Dropped>().ToArray())
            belongings.TakeAlong(room.Players[0], dropped, place);
        Clear();
        here = next;
        if (InCamp)
        {
            PutDown(record.EndFloor(), place);
            floor = Dig();
        }
        LayGround();
        Furnish();
        foreach (var player in room.Players.ToArray())
            room.Bring(player, place, isSame);
    }

    void PutDown(Stack[] things, Vector2 place)
    {
        foreach (var thing in things)
            belongings.Drop(thing, place);
    }

    /// <summary>What stands here is remembered. A portal leads down once.</summary>
    void Clear()
    {
        record.Things[here.Number] = [.. structures.All.Select(thing => thing.Record).Where(thing => thing.Kind != Portal)];
        foreach (var thing in structures.All.ToArray())
            structures.TakeAway(thing);
        market.PutAway();
        Forget();
    }

    /// <summary>Tells somebody what he has done and won since the top.</summary>
    void End(Player player)
    {
        isOver |= player.Role.Card.RoleId == room.Owner;
        player.Send(ServerMessageID.ServerDungeonEndInfo, new Server_Dungeon_End_Info
        {
            TeamInfo = { room.Players.Select(Describe) },
            FinishTime = (int)(room.Now - record.Began),
        });
        var brought = record.Brought[player.Role.Card.RoleId];
        player.Send(ServerMessageID.ServerRoguelikeTotalPrize, new Server_Roguelike_Total_Prize
        {
            Exp = record.Experience,
            List =
            {
                belongings.CountAll(player).Select(good => Dungeons.Describe(good.Key, good.Value - brought.GetValueOrDefault(good.Key)))
                    .Where(prize => prize.Num > 0),
            },
        });
    }

    Dungeon_Player_Info Describe(Player player) => new()
    {
        PlayerUUID = (long)player.Role.Card.RoleId,
        Killed = record.Fallen.GetValueOrDefault(player.Role.Card.RoleId),
        CurLevel = player.Role.Card.Level,
        Score = Math.Min(record.Bosses, MostStars),
    };

    void OpenPortal()
    {
        if (InCamp && structures.Find(Portal) == null)
            structures.SetUp(StructureRecord.At(Portal, here.Size.Middle + portalPlace));
    }
}

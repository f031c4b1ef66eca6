using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>What players have set up in a room, and what stood there before them.</summary>
sealed class Structures : RoomSystem
{
    /// <summary>So far one reaches into a chest, or stands at a workbench.</summary>
    const float Reach = 4;

    /// <summary>So much room somebody needs who stands there.</summary>
    const float PlayerRadius = 0.9f;

    /// <summary>It takes so many strokes to take something apart.</summary>
    const int Strokes = 4;

    /// <summary>So much of what players have set up stands where everybody comes before the room tidies up: each game has to show what is near.</summary>
    const int MaxBuilt = 500;

    readonly Room room;
    readonly Inventory inventory;
    readonly MailDelivery mail;
    readonly List<StructureRecord> records;
    readonly List<Structure> all = [];
    readonly IntervalTimer decay = new(1);
    bool isSetUp;

    public Structures(Room room, PlayerActions actions, Inventory inventory, MailDelivery mail)
    {
        (this.room, this.inventory, this.mail) = (room, inventory, mail);
        actions.On(Com_Actions.Rummage, Open);
        actions.On(Com_Actions.Openhomebuilding, static (_, _, _) => true); // It opens a window of the client.
        actions.On(Com_Actions.Hammer, (player, entity, _) => entity is Structure structure && TakeApart(structure));
        records = room.Record.Part<List<StructureRecord>>("structures");
    }

    /// <summary>Something was set up or taken away.</summary>
    public event Action? Changed;

    /// <summary>Until the first player comes, nothing needs to be there. He stands beside it.</summary>
    public override IEnumerable<string> Preload()
    {
        SetUp();
        return [];
    }

    public override void Enter(Player player) => SetUp();

    /// <summary>From now on all stands there that the record names.</summary>
    public override void SetUp()
    {
        if (isSetUp)
            return;
        isSetUp = true;
        foreach (var (picture, place) in room.Terrain?.Value.Workable.Where(thing => StructureKind.Exists(thing.Picture)) ?? [])
        {
            var record = StructureRecord.At(picture, place);
            if (!records.Exists(known => known.IsAt(record)))
                records.Add(record);
        }
        records.ForEach(AddToRoom);
    }

    public IReadOnlyList<Structure> All => all;

    /// <summary>The same as the room keeps it, also before anybody has come.</summary>
    public IReadOnlyList<StructureRecord> Records => records;

    /// <returns>The first of a kind; none when there isn't one.</returns>
    public Structure? Find(string kind) => all.Find(structure => structure.Record.Kind == kind);

    /// <param name="most">What is farther away is that far.</param>
    public float DistanceToFire(Vector2 place, float most)
    {
        foreach (var structure in all)
        {
            if (structure.Kind.Burns)
                most = Math.Min(most, Vector2.Distance(place, structure.Position));
        }
        return most;
    }

    /// <summary>Whether a fire, a lamp or a house shines as far as that. The map may have others.</summary>
    public bool IsLit(Vector2 place)
    {
        foreach (var structure in all)
        {
            if (structure.Light is { } lamp && Vector2.Distance(place, structure.Position) < lamp.Reach / 100f)
                return true;
        }
        return false;
    }

    /// <summary>Of the best workbench that the player stands at; 0 without one.</summary>
    public int ScienceNear(Player player) =>
        (int)all.Where(structure => IsInReach(player, structure)).Select(structure => structure.Kind.Tech?.Science ?? 0).DefaultIfEmpty().Max();

    /// <summary>What stands where somebody wanted it may be close to him.</summary>
    /// <returns>The nearest place in which it would stand in nothing else; none when there isn't one nearby.</returns>
    public Vector2? FindFreePlace(string kind, Vector2 wanted)
    {
        const int directions = 8;
        for (float distance = 0; distance < Reach / 2; distance += 0.5f)
        {
            for (int i = 0; i < directions; i++)
            {
                var place = wanted + Walk.Direction(i * 360 / directions) * distance;
                if (HasRoom(kind, place, distance > 0 ? PlayerRadius : 0))
                    return place;
            }
        }
        return null;
    }

    public void Add(StructureRecord record)
    {
        records.Add(record);
        AddToRoom(record);
        room.Save();
        Changed?.Invoke();
    }

    /// <summary>Whoever looks into it sees it closed.</summary>
    public void Remove(Structure structure)
    {
        foreach (var player in structure.Bags.SelectMany(bag => bag.Viewers).ToArray())
            Close(player);
        records.Remove(structure.Record);
        all.Remove(structure);
        room.Remove(structure);
        Array.ForEach(structure.Edge, room.Remove);
        room.Save();
        Changed?.Invoke();
    }

    /// <summary>Who goes away leaves the chest closed.</summary>
    public override void Tick(double seconds)
    {
        if (room.Owner == 0 && decay.IsDue(seconds))
            RemoveOld();
        foreach (var structure in all)
        {
            foreach (var bag in structure.Bags)
            {
                for (int i = bag.Viewers.Count - 1; i >= 0; i--)
                {
                    if (!IsInReach(bag.Viewers[i], structure))
                        Close(bag.Viewers[i]);
                }
            }
        }
    }

    /// <summary>
    /// Where everybody builds, it would fill up for years: what a deleted role had set up falls apart, and where there is much, also what
    /// belongs to somebody who no longer comes. What is in it comes after those whose it is.
    /// </summary>
    void RemoveOld()
    {
        var built = all.FindAll(static structure => structure.Record.By != 0);
        var old = built.Find(structure => room.Realm.Players.Find(structure.Record.By) == null);
        if (built.Count > MaxBuilt)
            old ??= built.Find(structure => room.Realm.Friends.IsInactive(structure.Record.By));
        if (old == null)
            return;
        Remove(old);
        foreach (var own in old.Record.ItemsToReturn.GroupBy(static one => one.Role, static one => one.What))
            mail.MailItems(own.Key, own);
    }

    /// <summary>Nobody comes back to the home of a deleted role.</summary>
    public override void ShutDown()
    {
        if (room.Type is not (WorldType.WorldHome or WorldType.WorldHouse))
            return;
        if (room.Realm.Players.Find(room.Owner) == null)
            ReturnGuestItems();
        else
            room.Realm.SetVisited(room.Id, isVisited: false);
    }

    /// <summary>What others than the owner have left here comes after them.</summary>
    internal void ReturnGuestItems()
    {
        var left = records.SelectMany(one => one.TakeFromGuests(room.Owner))
            .Concat(inventory.Collect(lying => lying.BelongsToGuest(room.Owner)).Select(static lying => (Role: lying.By, lying.What)));
        foreach (var own in left.ToLookup(static one => one.Role, static one => one.What))
            mail.MailItems(own.Key, own);
        room.Realm.SetVisited(room.Id, isVisited: false);
    }

    /// <summary>From now on the player sees what is in it, and can reach it, until he closes it again.</summary>
    bool Open(Player player, Entity entity, Client_Play_Action_Req request)
    {
        Close(player);
        if (request.Flag == action_common_flag.ContainerClOse || entity is not Structure structure)
            return true;
        var bag = structure.BagFor(player);
        inventory.BagsOf(player).Opened = bag;
        bag.Viewers.Add(player);
        player.Send(ServerMessageID.ServerAllBagNtf, bag.Describe());
        structure.SetAnimationState("open");
        return true;
    }

    /// <summary>What was in it lies there in the end, still theirs who put it in, and half of what it was made of.</summary>
    bool TakeApart(Structure structure)
    {
        if (++structure.Strokes < Strokes)
            return true;
        Remove(structure);
        foreach (var item in structure.Record.Contents)
            inventory.Drop(item, structure.Position, by: structure.Record.OwnerOf(item));
        foreach (var (kind, count) in Recipe.Of(structure.Record.Kind)?.Needs ?? Plan.CostOf(structure.Record.Kind))
            inventory.Drop(kind, (count + 1) / 2, structure.Position, structure.Record.By);
        return true;
    }

    /// <param name="foot">So much room each player needs beside it.</param>
    internal bool HasRoom(string kind, Vector2 place, float foot = PlayerRadius)
    {
        float half = StructureKind.Of(kind).Room / 100f;
        return room.Contains(place) && room.Terrain?.Value.IsFree(place, half) != false
            && !all.Exists(other => Vector2.Distance(other.Position, place) < half + other.Radius)
            && room.Players.All(player => Vector2.Distance(player.PositionAt(room.Now), place) > half + foot);
    }

    void Close(Player player)
    {
        if (inventory.BagsOf(player).Opened is not { } bag)
            return;
        inventory.BagsOf(player).Opened = null;
        bag.Viewers.Remove(player);
        player.Send(ServerMessageID.ServerAllBagNtf, new Server_All_Bag_Ntf { Type = bag.Type, OwnerObjid = (int)bag.Owner.Id });
        bag.Owner.SetAnimationState("closed");
    }

    /// <summary>Who has just come there may seem to walk on: that he has stopped is heard a little later.</summary>
    bool IsInReach(Player player, Structure structure) => player.Walk.DistanceTo(structure.Position, room.Now) < Reach;

    void AddToRoom(StructureRecord record)
    {
        if (!StructureKind.Exists(record.Kind))
        {
            Console.Error.WriteLine($"There is no \"{record.Kind}\" any more; the one in \"{room.Id}\" is passed over");
            return;
        }
        var structure = new Structure(record);
        if (structure.Kind.Yield != null)
            record.Crop ??= new CropRecord { Since = room.UnixTime };
        all.Add(structure);
        Array.ForEach(structure.Bags, inventory.AssignIds);
        room.Add(structure);
        Array.ForEach(structure.Edge, room.Add);
    }
}

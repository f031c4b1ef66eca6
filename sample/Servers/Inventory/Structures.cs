using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>All structures in a room: those that players have built, and those that belong to the map.</summary>
sealed class Structures(Room room, PlayerActions actions, Inventory inventory, MailDelivery mail) : RoomSystem
{
    /// <summary>How close players must be to build something, or to use a chest or workbench.</summary>
    const float Reach = 4;

    /// <summary>At this distance, even the largest structures don't get in each other's way.</summary>
    const float FarAway = 10;

    /// <summary>How many strokes it takes to take a structure apart.</summary>
    const int Strokes = 4;

    readonly List<StructureRecord> records = room.Record.Part<List<StructureRecord>>("structures");
    readonly List<Structure> all = [];

    public override void Start()
    {
        actions.On(Com_Actions.Rummage, Open);
        actions.On(Com_Actions.Openhomebuilding, static (_, _, _) => true); // Only opens a window on the client.
        actions.On(Com_Actions.Hammer, (player, entity, _) => entity is Structure structure && TakeApart(structure));
    }

    /// <summary>A structure was added or removed.</summary>
    public event Action? Changed;

    /// <summary>A player has opened a structure that contains items.</summary>
    public event Action<Player>? Opened;

    public override void Populate()
    {
        StructureRecord[] onMap = [.. (room.Terrain?.Value.Workable ?? []).Where(static mapObject => StructureKind.Exists(mapObject.Sprite))
            .Select(static mapObject => StructureRecord.At(mapObject.Sprite, mapObject.Position))];
        foreach (var record in onMap.Where(record => !records.Exists(record.IsAt)))
        {
            // An update of the map may have moved it. It keeps its contents. In rooms without an owner, all structures that nobody has built
            // come from the map.
            int previous = room.Owner == 0
                ? records.FindIndex(old => old.By == 0 && old.Kind == record.Kind && !Array.Exists(onMap, old.IsAt))
                : -1;
            if (previous < 0)
                records.Add(record);
            else
                records[previous] = records[previous] with { X = record.X, Z = record.Z };
        }
        records.ForEach(AddToRoom);
    }

    public IReadOnlyList<Structure> All => all;

    /// <summary>The records of all structures, even before the first player has come.</summary>
    public IReadOnlyList<StructureRecord> Records => records;

    /// <returns>The first structure of a kind; null if there is none.</returns>
    public Structure? Find(string kind) => all.Find(structure => structure.Record.Kind == kind);

    /// <param name="maxDistance">The result if there is no fire within this distance.</param>
    public float DistanceToFire(Vector2 position, float maxDistance)
    {
        foreach (var structure in all)
        {
            if (structure.Kind.Burns)
                maxDistance = Math.Min(maxDistance, Vector2.Distance(position, structure.Position));
        }
        return maxDistance;
    }

    /// <summary>Whether a light of a structure reaches the position. The map itself may have other lights.</summary>
    public bool IsLit(Vector2 position)
    {
        foreach (var structure in all)
        {
            if (structure.Light is { } lamp && Vector2.Distance(position, structure.Position) < lamp.Reach / 100f)
                return true;
        }
        return false;
    }

    /// <summary>The level of the best workbench near the player; 0 if there is none.</summary>
    public int ScienceNear(Player player) =>
        (int)all.Where(structure => IsNear(player, structure)).Select(structure => structure.Kind.Tech?.Science ?? 0).DefaultIfEmpty().Max();

    /// <summary>
    /// Whether players can place a structure there. Checks the same as the preview in clients: there must be open ground all around, and
    /// nothing too close. Players and creatures don't count, because they move.
    /// </summary>
    /// <param name="self">The structure itself, if it is being moved.</param>
    public bool HasRoom(string kind, Vector2 position, Structure? self = null)
    {
        const int stepsPerUnit = 2;
        const int corners = 8;
        var steps = position * stepsPerUnit;
        float space = Plan.SpaceOf(kind);
        if (steps != new Vector2(MathF.Round(steps.X), MathF.Round(steps.Y)) || !IsOpenGround(position))
            return false;
        for (int i = 0; i < corners; i++)
        {
            if (!IsOpenGround(position + Walk.Direction(i * 360 / corners) * (space - 0.05f)))
                return false;
        }
        foreach (var entity in room.Entities)
        {
            // Rooms have thousands of entities, so skip distant ones as quickly as possible.
            if (entity is not StaticEntity other || Vector2.DistanceSquared(position, other.Position) > FarAway * FarAway)
                continue;
            if (other != self && other.BlocksBuilding && IsTooClose(other.Position, other.Radius))
                return false;
        }
        return room.Terrain?.Value.Scenery.Any(thing => IsTooClose(thing.Position, thing.Radius)) != true;

        bool IsTooClose(Vector2 thing, float radius) =>
            Math.Max(space, radius) >= MathF.Floor(Vector2.Distance(position, thing) * stepsPerUnit) / stepsPerUnit;
    }

    /// <param name="x">In hundredths of a unit, like all positions from clients.</param>
    public bool CanBuild(Player player, string kind, int x, int z)
    {
        var position = new Vector2(x, z) / 100;
        return player.DistanceTo(position, room.Now) < Reach && HasRoom(kind, position);
    }

    /// <summary>Adds a structure where a player has placed it.</summary>
    /// <param name="x">In hundredths of a unit, like all positions from clients.</param>
    public void Build(StructureRecord record, int x, int z, int rotation)
    {
        record = record with { X = x, Z = z, Turn = (int)MathF.Round(rotation % 360 / 45f) * 45 % 360 };
        Add(StructureKind.Of(record.Kind).IsGate ? record with { Right = HangsRight(record) } : record);
    }

    public void Add(StructureRecord record)
    {
        records.Add(record);
        AddToRoom(record);
        room.Save();
        Changed?.Invoke();
    }

    /// <summary>Closes the structure for everybody who has it open, and removes it.</summary>
    public void Remove(Structure structure)
    {
        foreach (var player in structure.Bags.SelectMany(bag => bag.Viewers).ToArray())
            Close(player);
        records.Remove(structure.Record);
        all.Remove(structure);
        room.Remove(structure);
        Array.ForEach(structure.Edge, edge => room.Remove(edge));
        room.Save();
        Changed?.Invoke();
    }

    /// <summary>
    /// Removes the structure and the player's share of its contents for one player, whose client removes the entity by itself. The others can
    /// still use it.
    /// </summary>
    public void RemoveFor(Player player, Structure structure)
    {
        structure.Record.Shares.Remove(player.RoleId);
        structure.Record.GoneFor.Add(player.RoleId);
        Close(player);
        structure.Viewers.Remove(player);
        room.Save();
    }

    /// <summary>Closes the chests of players who walk away.</summary>
    public override void Tick(double seconds)
    {
        foreach (var structure in all)
        {
            foreach (var bag in structure.Bags)
            {
                for (int i = bag.Viewers.Count - 1; i >= 0; i--)
                {
                    if (!IsNear(bag.Viewers[i], structure))
                        Close(bag.Viewers[i]);
                }
            }
        }
    }

    /// <summary>If the owner was deleted, nobody can come back to this home, so guests get their items by mail.</summary>
    public override void ShutDown()
    {
        if (room.Type is not (WorldType.WorldHome or WorldType.WorldHouse))
            return;
        if (room.Realm.Players.Find(room.Owner) == null)
            ReturnGuestItems();
        else // Guests can still come back for their items.
            room.Realm.SetVisited(room.Id, isVisited: false);
    }

    /// <summary>Mails guests the items that they have left here.</summary>
    internal void ReturnGuestItems()
    {
        var guestItems = records.SelectMany(record => record.TakeFromGuests(room.Owner))
            .Concat(inventory.Collect(item => item.BelongsToGuest(room.Owner)).Select(static item => (Role: item.By, item.What)));
        foreach (var ownedItems in guestItems.ToLookup(static item => item.Role, static item => item.What))
            mail.MailItems(ownedItems.Key, ownedItems);
        room.Realm.SetVisited(room.Id, isVisited: false);
    }

    /// <summary>The player sees the contents until the chest is closed.</summary>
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
        Opened?.Invoke(player);
        return true;
    }

    /// <summary>With the last stroke, the contents and half of the materials fall to the ground.</summary>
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

    bool IsOpenGround(Vector2 position) =>
        room.Contains(position) && room.Terrain?.Value.GroundAt(position) is not (Ground.Impassable or >= Ground.Water);

    /// <summary>Two gates beside each other hang on their outer posts. A gate at the end of a fence hangs on the fence.</summary>
    bool HangsRight(StructureRecord gate)
    {
        var direction = new Vector2(MathF.Sin(float.DegreesToRadians(gate.Turn)), MathF.Cos(float.DegreesToRadians(gate.Turn)));
        var along = new Vector2(MathF.Round(direction.X), MathF.Round(direction.Y));
        var position = new Vector2(gate.X, gate.Z) / 100;
        var (before, after) = (FenceAt(position - along), FenceAt(position + along));
        return (before ?? after) is { } partner && (partner.Kind.IsGate ? !partner.Record.Right : before == null);
    }

    Structure? FenceAt(Vector2 position) =>
        all.Find(structure => structure.Kind.Joins && structure.Position == position);

    void Close(Player player)
    {
        if (inventory.BagsOf(player).Opened is not { } bag)
            return;
        inventory.BagsOf(player).Opened = null;
        bag.Viewers.Remove(player);
        player.Send(ServerMessageID.ServerAllBagNtf, new Server_All_Bag_Ntf { Type = bag.Type, OwnerObjid = (int)bag.Owner.Id });
        bag.Owner.SetAnimationState("closed");
        bag.Owner.SendActions(); // It may be empty for good.
    }

    /// <summary>Uses the closest point of the current walk, because the report of a stop arrives a little late.</summary>
    bool IsNear(Player player, Structure structure) => player.DistanceTo(structure.Position, room.Now) < Reach;

    void AddToRoom(StructureRecord record)
    {
        if (!StructureKind.Exists(record.Kind))
        {
            Console.Error.WriteLine($"The rules have no structure \"{record.Kind}\" any more. The one in \"{room.Id}\" is ignored");
            return;
        }
        var structure = new Structure(record);
        if (structure.Kind.Yield != null)
            record.Crop ??= new CropRecord { Since = room.UnixTime };
        all.Add(structure);
        structure.Bags.ForEach(inventory.AssignIds);
        room.Add(structure);
        Array.ForEach(structure.Edge, room.Add);
    }
}

using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>The trees, stones and plants in a room. Players gather from them, and after a while they grow back.</summary>
sealed class ResourceNodes(Room room, Lazy<Terrain> terrain, PlayerActions actions, Inventory inventory) : RoomSystem
{
    /// <summary>How much of a tool a stroke wears off, in percent.</summary>
    const int ToolWear = 1;

    /// <summary>The nodes that have been used, in the room's record.</summary>
    readonly List<ResourceRecord> usedNodes = room.Record.Part<List<ResourceRecord>>("worked");

    readonly List<(ResourceNode Node, double Until)> fallingNodes = [];

    readonly IntervalTimer timer = new(5);

    public override void Start()
    {
        foreach (var action in ResourceKind.AllActions)
            actions.On(action, (player, entity, _) => entity is ResourceNode node && HandleStroke(player, node));
    }

    public override void Populate()
    {
        // Forget nodes that the map or the rules no longer have.
        // Is: the current sprite, or "" if nothing is left. Was: the original sprite.
        var records = usedNodes.Where(record => record.Is == "" || ResourceKind.Exists(record.Is)).DistinctBy(KeyOf).ToDictionary(KeyOf);
        usedNodes.Clear();
        foreach (var mapObject in terrain.Value.Workable.Where(mapObject => !StructureKind.Exists(mapObject.Sprite)))
        {
            if (records.Remove(mapObject, out var record))
                usedNodes.Add(record);
            else
                record = new ResourceRecord(mapObject.Sprite, mapObject.Position.X, mapObject.Position.Y) { Is = mapObject.Sprite };
            AddToRoom(record);
        }

        static (string, Vector2) KeyOf(ResourceRecord record) => (record.Was, new Vector2(record.X, record.Z));
    }

    public override void Tick(double seconds)
    {
        double now = room.Now;
        foreach (var (node, _) in fallingNodes.Where(entry => entry.Until < now))
            room.Remove(node);
        fallingNodes.RemoveAll(entry => entry.Until < now);
        if (!timer.IsDue(seconds))
            return;
        room.ForEach(usedNodes.Where(record => record.Returns > 0 && record.Returns < now).ToArray(), Restore);
    }

    /// <returns>Always true, so that the action goes on until the node is used up.</returns>
    bool HandleStroke(Player player, ResourceNode node)
    {
        var (kind, record) = (node.Kind, node.Record);
        if (!usedNodes.Contains(record))
            usedNodes.Add(record);
        if (record.Strokes == 0)
            node.Workers.Clear(); // The node may have recovered.
        node.Workers.Add(player.RoleId);
        record.Strokes += inventory.Worn(player, EquipSlot.Weapon)?.ItemKind.Strength ?? 1;
        record.Returns = room.Now + kind.Returns; // record.Returns is a time, kind.Returns a number of seconds.
        if (kind.Action != Com_Actions.Pick)
            inventory.Wear(player, EquipSlot.Weapon, ToolWear);
        if (kind.Chips != 0)
            node.ShowProjectile(kind.Chips, player);
        if (record.Strokes < kind.Strokes)
        {
            node.PlayAnimation(node.Sprite + "-shake");
            return true;
        }

        // The remains, such as a stump, replace the node. At home, they disappear if they don't block the way (Room is their radius).
        // The node doesn't grow back then, because players want cleared land to stay clear.
        (record.Is, record.Strokes) = (kind.Leaves, 0);
        if (room.Type == WorldType.WorldHome && (kind.Leaves == "" || ResourceKind.Of(kind.Leaves).Room == 0))
            (record.Is, record.Returns) = ("", 0);
        if (AddToRoom(record) is { } remains)
            remains.SetAnimationState("left"); // Plays the sound of a node that has just turned into its remains.
        else
            node.SetAnimationState("gone");
        if (kind.Falls > 0)
        {
            node.Fall();
            fallingNodes.Add((node, room.Now + kind.Falls));
        }
        else
        {
            room.Remove(node);
        }
        foreach (var worker in room.Players.Where(player => node.Workers.Contains(player.RoleId)))
            inventory.GiveOrDrop(worker, kind.Gives);
        room.Save();
        return true;
    }

    /// <returns>Null if nothing is left of the node.</returns>
    ResourceNode? AddToRoom(ResourceRecord record)
    {
        if (record.Is == "")
            return null;
        var node = new ResourceNode(record);
        room.Add(node);
        return node;
    }

    /// <summary>Lets a node grow back, unless a player stands there or has built something there.</summary>
    void Restore(ResourceRecord record)
    {
        const float near = 1.5f;
        var position = new Vector2(record.X, record.Z);
        if (room.Players.Any(player => Vector2.Distance(player.PositionAt(room.Now), position) < near)
            || room.Entities.Any(entity => entity is Structure { Record.By: not 0 } structure && Vector2.Distance(structure.Position, position) < near))
            return;
        usedNodes.Remove(record);
        record.Strokes = 0;
        if (record.Is == record.Was)
            return;
        if (room.Entities.OfType<ResourceNode>().FirstOrDefault(node => node.Record == record) is { } remains)
            room.Remove(remains);
        record.Is = record.Was;
        AddToRoom(record);
    }
}

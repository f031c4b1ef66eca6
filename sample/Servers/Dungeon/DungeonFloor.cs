namespace Servers;

/// <summary>
/// One floor of the dungeon: rooms on a grid, joined by doors. The same seed always gives the same floor. The room farthest from the
/// entrance has the boss, and the exit is behind it.
/// </summary>
public sealed class DungeonFloor
{
    const int MinRooms = 7;
    const int MaxRooms = 12;

    /// <summary>For each side of a room: the offset of the neighbour there, and the neighbour's side with the same door.</summary>
    static readonly Dictionary<Side, (int X, int Y, Side Back)> steps = new()
    {
        [Side.Up] = (0, 1, Side.Down),
        [Side.Down] = (0, -1, Side.Up),
        [Side.Left] = (-1, 0, Side.Right),
        [Side.Right] = (1, 0, Side.Left),
    };

    readonly Dictionary<(int X, int Y), DungeonRoom> grid = [];
    readonly Random random;

    public DungeonFloor(int floor, int seed)
    {
        random = new Random(seed);
        Entry = grid[(0, 0)] = new DungeonRoom(id: 1, 0, 0);
        Entry.Kind = DungeonRoomKind.Entry;
        Entry.Gate = Side.Down;
        int rooms = Math.Min(MinRooms + floor, MaxRooms);
        while (grid.Count < rooms)
            AddNeighbour(grid.Values.ElementAt(random.Next(grid.Count)));
        var bossRoom = grid.Values.Where(room => FreeSides(room).Any()).MaxBy(room => room.Distance)!;
        bossRoom.Kind = DungeonRoomKind.Boss;
        var exit = AddNeighbour(bossRoom)!;
        exit.Kind = DungeonRoomKind.Exit;
        exit.Gate = steps.Keys.First(side => !exit.Neighbours.ContainsKey(side));
        var normalRooms = grid.Values.Where(room => room.Kind == DungeonRoomKind.Normal).ToArray();
        random.Shuffle(normalRooms);
        normalRooms[0].Kind = DungeonRoomKind.Shop;
        normalRooms[1].Kind = DungeonRoomKind.Lucky;
        normalRooms[2].Kind = DungeonRoomKind.Mail;
        foreach (var room in grid.Values)
        {
            room.Template = DungeonRules.Instance.TemplateFor(room.Kind, random);
            room.IsDone = room.Kind is not (DungeonRoomKind.Normal or DungeonRoomKind.Boss);
        }
    }

    public DungeonRoom Entry { get; }

    public IReadOnlyCollection<DungeonRoom> Rooms => grid.Values;

    public DungeonRoom? Find(int id) => grid.Values.FirstOrDefault(room => room.Id == id);

    /// <summary>The side through which players enter the next room when they leave through this one.</summary>
    public static Side Opposite(Side side) => steps[side].Back;

    /// <returns>Null if the room has no free side.</returns>
    DungeonRoom? AddNeighbour(DungeonRoom from)
    {
        var free = FreeSides(from).ToArray();
        if (free.Length == 0)
            return null;
        var side = free[random.Next(free.Length)];
        var (x, y, back) = steps[side];
        var next = new DungeonRoom(grid.Count + 1, from.X + x, from.Y + y) { Distance = from.Distance + 1 };
        grid[(next.X, next.Y)] = next;
        from.Neighbours[side] = next;
        next.Neighbours[back] = from;
        return next;
    }

    IEnumerable<Side> FreeSides(DungeonRoom room) =>
        steps.Where(step => room.Gate != step.Key && !grid.ContainsKey((room.X + step.Value.X, room.Y + step.Value.Y)))
            .Select(step => step.Key);
}

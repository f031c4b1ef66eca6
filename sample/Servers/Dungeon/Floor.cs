namespace Servers;

/// <summary>
/// One floor of the cellar: rooms on a grid that doors join. The same seed always gives the same one. The farthest from the way in
/// is the lair of the boss, and behind it the way out.
/// </summary>
public sealed class Floor
{
    const int FewestRooms = 7;
    const int MostRooms = 12;

    static readonly Dictionary<Side, (int X, int Y, Side Back)> steps = new()
    {
        [Side.Up] = (0, 1, Side.Down),
        [Side.Down] = (0, -1, Side.Up),
        [Side.Left] = (-1, 0, Side.Right),
        [Side.Right] = (1, 0, Side.Left),
    };

    readonly Dictionary<(int X, int Y), Chamber> grid = [];
    readonly Random random;

    public Floor(int number, int seed)
    {
        random = new Random(seed);
        Entry = Add(0, 0);
        Entry.Kind = ChamberKind.Entry;
        Entry.Gate = Side.Down;
        int rooms = Math.Min(FewestRooms + number, MostRooms);
        while (grid.Count < rooms)
            Grow(grid.Values.ElementAt(random.Next(grid.Count)));
        var distances = Distances();
        var lair = grid.Values.Where(room => FreeSides(room).Any()).MaxBy(room => distances[room])!;
        lair.Kind = ChamberKind.Boss;
        var exit = Grow(lair)!;
        exit.Kind = ChamberKind.Exit;
        exit.Gate = steps.Keys.First(side => !exit.Ways.ContainsKey(side));
        var others = grid.Values.Where(room => room.Kind == ChamberKind.Normal).ToArray();
        random.Shuffle(others);
        others[0].Kind = ChamberKind.Shop;
        others[1].Kind = ChamberKind.Lucky;
        others[2].Kind = ChamberKind.Mail;
        foreach (var room in grid.Values)
        {
            room.Template = CellarRules.Instance.TemplateFor(room.Kind, random);
            room.IsDone = room.Kind is not (ChamberKind.Normal or ChamberKind.Boss);
        }
    }

    public Chamber Entry { get; }

    public IReadOnlyCollection<Chamber> Chambers => grid.Values;

    public Chamber? Find(int number) => grid.Values.FirstOrDefault(room => room.Number == number);

    /// <returns>The side on which one comes in who leaves the last room through that one.</returns>
    public static Side Opposite(Side side) => steps[side].Back;

    Chamber Add(int x, int y) => grid[(x, y)] = new Chamber(grid.Count + 1, x, y);

    /// <returns>None when there is no place beside it.</returns>
    Chamber? Grow(Chamber from)
    {
        var free = FreeSides(from).ToArray();
        if (free.Length == 0)
            return null;
        var side = free[random.Next(free.Length)];
        var (x, y, back) = steps[side];
        var next = Add(from.X + x, from.Y + y);
        from.Ways[side] = next;
        next.Ways[back] = from;
        return next;
    }

    IEnumerable<Side> FreeSides(Chamber room) =>
        steps.Where(step => room.Gate != step.Key && !grid.ContainsKey((room.X + step.Value.X, room.Y + step.Value.Y)))
            .Select(step => step.Key);

    /// <summary>In doors from the way in.</summary>
    Dictionary<Chamber, int> Distances()
    {
        var distances = new Dictionary<Chamber, int> { [Entry] = 0 };
        var next = new Queue<Chamber>([Entry]);
        while (next.TryDequeue(out var room))
        {
            foreach (var neighbour in room.Ways.Values.Where(neighbour => distances.TryAdd(neighbour, distances[room] + 1)))
                next.Enqueue(neighbour);
        }
        return distances;
    }
}

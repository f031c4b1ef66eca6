using System.Numerics;
using Engine;

namespace GKMap;

/// <summary>
/// Lays out a dungeon by chance: an entry, two ways from the room after it to the boss, which may cross, the end beside the
/// boss, and a few ways that lead astray.
/// </summary>
sealed class DungeonPlan(DungeonMapConfig config)
{
    const int Tries = 11;

    // Of the sizes that the weights are for.
    const int Smallest = 1;
    const int Largest = int.MaxValue;

    /// <summary>To the neighbour in each <see cref="DirType"/>.</summary>
    static readonly Vector2[] steps = [new(0, 1), new(1, 0), new(0, -1), new(-1, 0)];

    readonly List<DungeonGrid> rooms = [];

    /// <returns>The rooms in the order of their ids, from the entry on; null when there is no such dungeon, or chance found none.</returns>
    public List<DungeonGrid>? Make()
    {
        int edge = config.gridSize;
        int x = Dice.Range(edge / 2, edge - 1);
        float small = GetWightRandNum(config.roomSizeWeight, Smallest);
        var entry = new DungeonGrid(new Vector2(x, edge - 1)) { size = small, roomType = DungeonRoomType.Pre };
        var start = new DungeonGrid(new Vector2(x, edge - 2)) { size = small };
        var boss = new DungeonGrid(new Vector2(Dice.Range(0, edge / 2), 0))
        {
            size = GetWightRandNum(config.roomSizeWeight, Largest), roomType = DungeonRoomType.Boss,
        };
        if (FindWay(start, boss, entry) is not { } first || FindWay(start, boss, entry) is not { } second)
            return null;
        AddRooms([entry, start]);
        AddRooms(first);
        AddRooms(second);

        // Below the boss there is always room: both ways keep to the square, and it lies at its edge.
        var place = steps.Select(step => boss.position + step).First(free => !Has(rooms, free));
        var end = new DungeonGrid(place) { size = small, roomType = DungeonRoomType.End };
        AddRooms([boss, end]);
        if (LeadAstray([.. first.Skip(1), .. second], [entry, end]) is not { } branches)
            return null;
        foreach (var branch in branches)
            AddRooms(branch);
        MarkDepths(entry, start, boss, end);
        return rooms;
    }

    /// <summary>The size of a class of rooms: its weight and those of all smaller ones.</summary>
    /// <param name="index">How many weights count; below 0 chance decides.</param>
    public static float GetWightRandNum(int[] weights, int index)
    {
        if (index >= 0)
            return weights.Take(index).Sum();
        int drawn = Dice.Range(1, weights.Sum());
        int sum = 0;
        return weights.Select(weight => sum += weight).FirstOrDefault(total => drawn <= total);
    }

    List<DungeonGrid>? FindWay(DungeonGrid start, DungeonGrid boss, DungeonGrid entry)
    {
        for (int i = 0; i < Tries; i++)
        {
            List<DungeonGrid> way = [start];
            if (GoOn(way, boss, [entry]) && way.Count > 1)
                return [.. way, boss];
        }
        return null;
    }

    /// <param name="closed">Where no way leads on.</param>
    bool GoOn(List<DungeonGrid> way, DungeonGrid boss, List<DungeonGrid> closed)
    {
        var here = way[^1];
        bool[] tried = new bool[steps.Length];
        while (GetRandomNext(here, tried, way, closed) is { } next)
        {
            if (next.position == boss.position)
                return true;
            if (Math.Min(next.position.X, next.position.Y) < 0 || Math.Max(next.position.X, next.position.Y) >= config.gridSize)
                continue;
            next.size = GetWightRandNum(config.roomSizeWeight, -1);
            way.Add(next);
            if (GoOn(way, boss, closed))
                return true;
            closed.Add(next);
            way.RemoveAt(way.Count - 1);
        }
        return false;
    }

    /// <param name="ways">From where they may branch off.</param>
    /// <returns>Each begins with the room from which it branches off. Null when too few rooms have space beside them.</returns>
    List<List<DungeonGrid>>? LeadAstray(List<DungeonGrid> ways, List<DungeonGrid> closed)
    {
        var seeds = ways.ToList();
        var taken = ways.ToList();
        var branches = new List<List<DungeonGrid>>();
        while (branches.Count < config.leafNum)
        {
            if (seeds.Count < 2)
                return null;

            // Never at the first step of the way.
            var seed = seeds[Dice.Range(1, seeds.Count)];
            seeds.Remove(seed);
            if (GetRandomNext(seed, new bool[steps.Length], taken, closed) is not { } next)
                continue;
            branches.Add([seed, next]);
            taken.Add(next);
        }
        for (int i = 0; i < branches.Count; i++)
            MakeLonger(branches, taken, closed);
        return branches;
    }

    /// <summary>Adds a room to one of them.</summary>
    void MakeLonger(List<List<DungeonGrid>> branches, List<DungeonGrid> taken, List<DungeonGrid> closed)
    {
        for (int i = 0; i < config.maxLeafLength; i++)
        {
            var branch = branches[Dice.Range(0, branches.Count)];
            if (GetRandomNext(branch[^1], new bool[steps.Length], taken, closed) is not { } next)
                continue;
            if (Dice.Value < config.hideRoomProb)
                next.roomType = DungeonRoomType.Hide;
            if (Math.Max(Math.Abs(next.position.X), Math.Abs(next.position.Y)) < config.gridSize)
            {
                branch.Add(next);
                taken.Add(next);
            }
            return;
        }
    }

    /// <summary>A free place beside another, in a direction that wasn't tried yet.</summary>
    static DungeonGrid? GetRandomNext(DungeonGrid from, bool[] tried, List<DungeonGrid> taken, List<DungeonGrid> closed)
    {
        int first = Dice.Range(0, steps.Length);
        for (int i = 0; i < steps.Length; i++)
        {
            int direction = (first + i) % steps.Length;
            if (tried[direction])
                continue;
            tried[direction] = true;
            var place = from.position + steps[direction];
            if (!Has(taken, place) && !Has(closed, place))
                return new DungeonGrid(place);
        }
        return null;
    }

    static bool Has(List<DungeonGrid> places, Vector2 position) => places.Exists(one => one.position == position);

    /// <summary>Links rooms along a way. Where there is a room already, the way leads through it.</summary>
    void AddRooms(List<DungeonGrid> way)
    {
        DungeonGrid? last = null;
        foreach (var place in way)
        {
            var room = rooms.Find(one => one.position == place.position);
            if (room == null)
            {
                room = place;
                rooms.Add(room);
                room.rlid = rooms.Count;
                if (room.size == 0)
                    room.size = GetWightRandNum(config.leafNumWeight, -1);
            }
            if (last != null)
            {
                int direction = Array.IndexOf(steps, room.position - last.position);
                last.neighbours[direction] = room.rlid;
                room.neighbours[DungeonRoom.Opposite(direction)] = last.rlid;
            }
            last = room;
        }
    }

    void MarkDepths(DungeonGrid entry, DungeonGrid start, DungeonGrid boss, DungeonGrid end)
    {
        start.depth = 1;
        boss.depth = rooms.Count + 1;
        FlagRoom(start, [boss, entry], 1);
        entry.depth = end.depth = 0;
    }

    /// <summary>Marks rooms by how deep they lie. Nobody looks behind a room twice, so it may be more than the shortest way.</summary>
    void FlagRoom(DungeonGrid room, HashSet<DungeonGrid> searched, int depth)
    {
        depth++;
        var beside = room.neighbours.Where(id => id != 0).Select(id => rooms[id - 1]).ToList();
        foreach (var next in beside.Where(next => next.depth == 0 || next.depth > depth))
            next.depth = depth;
        foreach (var next in beside.Where(searched.Add))
            FlagRoom(next, searched, depth);
    }
}

/// <summary>A room that is planned.</summary>
sealed class DungeonGrid(Vector2 place)
{
    public readonly Vector2 position = place;
    public readonly int[] neighbours = new int[4];
    public int rlid;
    public float size;
    public DungeonRoomType roomType;
    public int depth;
}

using System.Numerics;
using Engine;

namespace GKMap;

/// <summary>
/// Plans a random dungeon: an entrance, a first room, two paths from there to the boss that may cross, an exit beside the boss,
/// and a few dead ends.
/// </summary>
sealed class DungeonPlan(DungeonMapConfig config)
{
    const int Tries = 11;

    // Indices for GetWightRandNum.
    const int Smallest = 1;
    const int Largest = int.MaxValue;

    /// <summary>The offset of the neighbour in each <see cref="DirType"/>.</summary>
    static readonly Vector2[] steps = [new(0, 1), new(1, 0), new(0, -1), new(-1, 0)];

    readonly List<DungeonGrid> rooms = [];

    /// <returns>
    /// The rooms by id, beginning with the entrance. Null if these settings allow no dungeon, or if all attempts failed.
    /// </returns>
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

        // Both paths stay inside the square and the boss is at its edge, so there is always space behind the boss.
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

    /// <summary>Draws a random room size. Sizes are the sums of all weights up to a class.</summary>
    /// <param name="index">The number of weights to add up. Negative for a random number.</param>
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

    /// <param name="closed">Rooms that the path can't use.</param>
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

    /// <param name="ways">The rooms from which dead ends can branch off.</param>
    /// <returns>
    /// Each dead end begins with the room from which it branches off. Null if too few rooms have space beside them.
    /// </returns>
    List<List<DungeonGrid>>? LeadAstray(List<DungeonGrid> ways, List<DungeonGrid> closed)
    {
        var seeds = ways.ToList();
        var taken = ways.ToList();
        var branches = new List<List<DungeonGrid>>();
        while (branches.Count < config.leafNum)
        {
            if (seeds.Count < 2)
                return null;

            // Don't branch off from the first room.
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

    /// <summary>Tries to add a room to a random dead end.</summary>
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

    /// <summary>Returns a free cell next to a room, in a direction that wasn't tried yet.</summary>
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

    /// <summary>Connects the rooms of a path. Where a cell already has a room, the path leads through that room.</summary>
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

    /// <summary>
    /// Sets the depths of all rooms. Each room is visited only once, so depths can be greater than the shortest distance.
    /// </summary>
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

/// <summary>A planned room.</summary>
sealed class DungeonGrid(Vector2 place)
{
    public readonly Vector2 position = place;
    public readonly int[] neighbours = new int[4];
    public int rlid;
    public float size;
    public DungeonRoomType roomType;
    public int depth;
}

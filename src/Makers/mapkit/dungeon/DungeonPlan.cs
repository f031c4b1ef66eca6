using System.Numerics;
using Engine;

namespace GKMap;

/// <summary>
/// Plans a random dungeon: an entrance, a first room, two paths from there to the boss that may cross, an exit beside the boss,
/// and a few dead ends.
/// </summary>
sealed class DungeonPlan(DungeonMapConfig config)
{
    const int Attempts = 11;

    // Values for the index of GetWightRandNum.
    const int ByWeight = -1;
    const int Smallest = 1;
    const int Largest = int.MaxValue;

    /// <summary>The offset of the neighbour in each <see cref="DirType"/>.</summary>
    static readonly Vector2[] directions = [new(0, 1), new(1, 0), new(0, -1), new(-1, 0)];

    readonly List<DungeonGrid> rooms = [];

    /// <returns>
    /// The rooms by id, beginning with the entrance. Null if these settings allow no dungeon, or if all attempts failed.
    /// </returns>
    public List<DungeonGrid>? Make()
    {
        int side = config.gridSize;
        int x = Dice.Range(side / 2, side - 1);
        float small = GetWightRandNum(config.roomSizeWeight, Smallest);
        var entry = new DungeonGrid(new Vector2(x, side - 1)) { size = small, roomType = DungeonRoomType.Pre };
        var start = new DungeonGrid(new Vector2(x, side - 2)) { size = small };
        var boss = new DungeonGrid(new Vector2(Dice.Range(0, side / 2), 0))
        {
            size = GetWightRandNum(config.roomSizeWeight, Largest), roomType = DungeonRoomType.Boss,
        };
        if (FindPath(start, boss, entry) is not { } first || FindPath(start, boss, entry) is not { } second)
            return null;
        AddRooms([entry, start]);
        AddRooms(first);
        AddRooms(second);

        // Both paths stay inside the square and the boss is at its edge, so there is always space behind the boss.
        var cell = directions.Select(step => boss.position + step).First(free => !HasRoomAt(rooms, free));
        var end = new DungeonGrid(cell) { size = small, roomType = DungeonRoomType.End };
        AddRooms([boss, end]);
        if (AddDeadEnds([.. first.Skip(1), .. second], [entry, end]) is not { } deadEnds)
            return null;
        foreach (var deadEnd in deadEnds)
            AddRooms(deadEnd);
        MarkDepths(entry, start, boss, end);
        return rooms;
    }

    /// <summary>Returns a room size. Each weight stands for a size: the sum of all weights up to it.</summary>
    /// <param name="index">The number of weights to add up. If it is negative, a random size is chosen by weight.</param>
    public static float GetWightRandNum(int[] weights, int index)
    {
        if (index >= 0)
            return weights.Take(index).Sum();
        int drawn = Dice.Range(1, weights.Sum());
        int sum = 0;
        return weights.Select(weight => sum += weight).FirstOrDefault(total => drawn <= total);
    }

    List<DungeonGrid>? FindPath(DungeonGrid start, DungeonGrid boss, DungeonGrid entry)
    {
        for (int i = 0; i < Attempts; i++)
        {
            List<DungeonGrid> path = [start];
            if (ExtendPath(path, boss, [entry]) && path.Count > 1)
                return [.. path, boss];
        }
        return null;
    }

    /// <param name="closed">Rooms that the path can't use.</param>
    bool ExtendPath(List<DungeonGrid> path, DungeonGrid boss, List<DungeonGrid> closed)
    {
        var current = path[^1];
        bool[] tried = new bool[directions.Length];
        while (GetRandomNext(current, tried, path, closed) is { } next)
        {
            if (next.position == boss.position)
                return true;
            if (Math.Min(next.position.X, next.position.Y) < 0 || Math.Max(next.position.X, next.position.Y) >= config.gridSize)
                continue;
            next.size = GetWightRandNum(config.roomSizeWeight, ByWeight);
            path.Add(next);
            if (ExtendPath(path, boss, closed))
                return true;
            closed.Add(next);
            path.RemoveAt(path.Count - 1);
        }
        return false;
    }

    /// <param name="sources">The rooms from which dead ends can branch off.</param>
    /// <returns>
    /// Each dead end begins with the room from which it branches off. Null if too few rooms have space beside them.
    /// </returns>
    List<List<DungeonGrid>>? AddDeadEnds(List<DungeonGrid> sources, List<DungeonGrid> closed)
    {
        var seeds = sources.ToList();
        var taken = sources.ToList();
        var deadEnds = new List<List<DungeonGrid>>();
        while (deadEnds.Count < config.leafNum)
        {
            if (seeds.Count < 2)
                return null;

            // No dead end branches off from the first source.
            var seed = seeds[Dice.Range(1, seeds.Count)];
            seeds.Remove(seed);
            if (GetRandomNext(seed, new bool[directions.Length], taken, closed) is not { } next)
                continue;
            deadEnds.Add([seed, next]);
            taken.Add(next);
        }
        for (int i = 0; i < deadEnds.Count; i++)
            ExtendDeadEnd(deadEnds, taken, closed);
        return deadEnds;
    }

    /// <summary>Attempts to add a room to a random dead end.</summary>
    void ExtendDeadEnd(List<List<DungeonGrid>> deadEnds, List<DungeonGrid> taken, List<DungeonGrid> closed)
    {
        for (int i = 0; i < config.maxLeafLength; i++)
        {
            var deadEnd = deadEnds[Dice.Range(0, deadEnds.Count)];
            if (GetRandomNext(deadEnd[^1], new bool[directions.Length], taken, closed) is not { } next)
                continue;
            if (Dice.Value < config.hideRoomProb)
                next.roomType = DungeonRoomType.Hide;
            if (Math.Max(Math.Abs(next.position.X), Math.Abs(next.position.Y)) < config.gridSize)
            {
                deadEnd.Add(next);
                taken.Add(next);
            }
            return;
        }
    }

    /// <summary>Returns a free cell next to a room, in a direction that wasn't tried yet.</summary>
    static DungeonGrid? GetRandomNext(DungeonGrid from, bool[] tried, List<DungeonGrid> taken, List<DungeonGrid> closed)
    {
        int first = Dice.Range(0, directions.Length);
        for (int i = 0; i < directions.Length; i++)
        {
            int direction = (first + i) % directions.Length;
            if (tried[direction])
                continue;
            tried[direction] = true;
            var cell = from.position + directions[direction];
            if (!HasRoomAt(taken, cell) && !HasRoomAt(closed, cell))
                return new DungeonGrid(cell);
        }
        return null;
    }

    static bool HasRoomAt(List<DungeonGrid> cells, Vector2 position) => cells.Exists(other => other.position == position);

    /// <summary>Connects the rooms of a path. Where a cell already has a room, the path leads through that room.</summary>
    void AddRooms(List<DungeonGrid> path)
    {
        DungeonGrid? last = null;
        foreach (var cell in path)
        {
            var room = rooms.Find(other => other.position == cell.position);
            if (room == null)
            {
                room = cell;
                rooms.Add(room);
                room.rlid = rooms.Count;
                if (room.size == 0) // in a dead end
                    room.size = GetWightRandNum(config.leafNumWeight, ByWeight);
            }
            if (last != null)
            {
                int direction = Array.IndexOf(directions, room.position - last.position);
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
        FlagRoom(start, [boss, entry], depth: 1);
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
sealed class DungeonGrid(Vector2 cell)
{
    public readonly Vector2 position = cell;
    public readonly int[] neighbours = new int[4];
    public int rlid;
    public float size;
    public DungeonRoomType roomType;
    public int depth;
}

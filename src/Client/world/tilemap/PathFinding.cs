using System.Numerics;
using Engine;

namespace Game;

/// <summary>Finds paths for the local player around water and other units. Searches share the same lists and nodes.</summary>
public sealed class PathFinding(MapColliders mapColliders, WorldMapGenerator worldGen)
{
    const int CostOfStep = 10;

    /// <summary>How far a path may lead away from the start, relative to the distance of the goal.</summary>
    const float MaxDetour = 2.5f;
    const float MinRadius = 2;

    /// <summary>From this number of squares on, the search uses <see cref="LandDistance"/>, which is slow to create.</summary>
    const int LongSearch = 1000;

    /// <summary>The search stops after this number of squares to keep the frame short. The path then ends near the goal.</summary>
    const int MaxSearch = 8000;

    const float SmoothStep = 0.1f;

    readonly Heap<Node> openSet = new(256);
    readonly HashSet<Node> closedSet = [];
    readonly Dictionary<GridPoint, Node> nodes = [];
    readonly Stack<Node> nodePool = [];
    readonly List<Node> neighbours = [];
    readonly List<Node> pathFound = [];
    Node startNode = new();
    Node endNode = new();
    float searchRaiuds;

    /// <summary>Null until the search has taken <see cref="LongSearch"/> squares.</summary>
    LandDistance? walkingDistance;

    static IMapUnit? Self => GameApp.Instance?.UnitManager.SelfOnMap;

    /// <param name="result">Whether there is a path. If the goal is blocked, the path ends near it.</param>
    public List<Vector3> FindPathToPoint(Vector3 start, Vector3 goal, out bool result)
    {
        ClearData();
        start.Y = 0;
        goal = NearestOnMap(goal);
        startNode = new Node { gridPosition = worldGen.WorldToGrid(start), worldPosition = start };
        endNode = new Node { gridPosition = worldGen.WorldToGrid(goal), worldPosition = goal };
        result = NodeWalkable(startNode);
        if (!result)
            return [];
        bool isOpen = NodeWalkable(endNode) && mapColliders.IsPassable(Self, goal);
        if (startNode.gridPosition == endNode.gridPosition)
        {
            result = isOpen || start == goal;
            return [start, goal];
        }
        float distance = Vector3.Distance(start, goal);
        searchRaiuds = MathF.Max(MaxDetour * distance, MinRadius);
        if (!isOpen)
        {
            // Choose another goal now. Otherwise, the search would check all squares around it, which takes seconds.
            var nearest = NearestOpen(goal, distance);
            result = nearest != null && nearest.gridPosition != startNode.gridPosition;
            if (!result)
                return [start];
            endNode = new Node { gridPosition = nearest!.gridPosition, worldPosition = nearest.worldPosition };
        }
        openSet.PushItem(startNode);
        Astar(!mapColliders.IsPassable(Self, start));
        var path = pathFound.ConvertAll(node => node.worldPosition);
        result = path.Count != 1;
        return SmoothPath(path);
    }

    /// <summary>Finds a path to the nearest free point on a circle.</summary>
    public List<Vector3> FindPathToArea(Vector3 start, Vector3 areaCenter, float areaRadius, out bool result)
    {
        if (Vector3.Distance(start, areaCenter) < areaRadius)
            return FindPathToPoint(start, start, out result);
        if (areaRadius <= 0)
            return FindPathToPoint(start, areaCenter, out result);
        Vector3? nearest = null;
        for (int degrees = 0; degrees < 360; degrees++)
        {
            var (sin, cos) = MathF.SinCos(float.DegreesToRadians(degrees));
            var position = new Vector3(areaCenter.X + areaRadius * cos, 0, areaCenter.Z + areaRadius * sin);
            if (nearest is { } best && Vector3.Distance(position, start) >= Vector3.Distance(best, start))
                continue;
            if (IsOpenLand(position) && mapColliders.IsPassable(Self, position))
                nearest = position;
        }
        return FindPathToPoint(start, nearest ?? areaCenter + (start - areaCenter).Normalized() * areaRadius, out result);
    }

    /// <summary>How far a unit can move in a direction. Units that can be attacked don't stop it.</summary>
    public Vector3 GetStopPoint(IMapUnit unit, Vector3 direction, float radius, float step)
    {
        var start = unit.SkinPosition ?? Vector3.Zero;
        var reached = start;
        for (float distance = 0; distance <= radius; distance += step)
        {
            var next = start + direction.Normalized() * distance;
            if (!mapColliders.IsPassable(unit, next, ignoreUnitsHaveHp: true) || !IsOpenGround(next))
                break;
            reached = next;
        }
        return reached;
    }

    /// <summary>Whether the straight line is free. The end of the line isn't checked, because the target stands there.</summary>
    public bool CanArrivePositionDirectly(Vector3 start, Vector3 end, float step)
    {
        step = Math.Clamp(step, 0.1f, 1);
        while (Vector3.Distance(start, end) > 1)
        {
            start += (end - start).Normalized() * step;
            if (!mapColliders.IsPassable(Self, start) || !IsOpenLand(start))
                return false;
        }
        return true;
    }

    /// <summary>Removes points that a straight line can skip.</summary>
    public List<Vector3> SmoothPath(List<Vector3> path)
    {
        if (path.Count <= 2)
            return path;
        var smooth = new List<Vector3> { path[0], path[1] };
        for (int i = 2; i < path.Count; i++)
        {
            var before = (smooth[^1] - smooth[^2]).Normalized();
            if (Vector3.Dot(before, (path[i] - smooth[^1]).Normalized()) == 1)
                smooth[^1] = path[i];
            else
                smooth.Add(path[i]);
        }

        // Starting at the end, connect each point with the first one that it can reach in a straight line.
        for (int end = smooth.Count - 1; end >= 1;)
        {
            int start = 0;
            while (start < end && !IsLineFree(smooth[end], smooth[start]))
                start++;
            if (start < end)
                smooth.RemoveRange(start + 1, end - start - 1);
            end = start - 1;
        }
        return smooth;
    }

    /// <summary>First checks a few points for water, which is quick and rules out most lines.</summary>
    bool IsLineFree(Vector3 start, Vector3 end)
    {
        int steps = (int)Vector3.Distance(start, end);
        for (int i = 1; i < steps; i++)
        {
            if (!IsOpenLand(Vector3.Lerp(start, end, (float)i / steps)))
                return false;
        }
        return CanArrivePositionDirectly(start, end, SmoothStep);
    }

    public bool IsGridPosValid(GridPoint gridPosition)
    {
        var tile = worldGen.WorldToTile(worldGen.GridToWorld(gridPosition));
        return worldGen.IsTilePosValid(tile.x, tile.y);
    }

    /// <summary>Without this, the search for a goal far outside the map would check all squares on the way, which takes minutes.</summary>
    Vector3 NearestOnMap(Vector3 position)
    {
        const float ToBorder = 0.01f; // The border itself is outside the map.
        var first = worldGen.TileToWorld(0, 0);
        var end = worldGen.TileToWorld(worldGen.MapWidth, worldGen.MapHeight);
        return Vector3.Clamp(position, first, end - new Vector3(ToBorder, 0, ToBorder));
    }

    /// <returns>The free node nearest to a position, or null if there is none within the distance.</returns>
    Node? NearestOpen(Vector3 position, float distance)
    {
        var middle = worldGen.WorldToGrid(position);
        Node? nearest = null;
        int first = 1;

        // Quickly skip the water around the position.
        while (first < distance && !IsLandAt(first + WorldMapGenerator.mapScale - 1))
            first += WorldMapGenerator.mapScale;
        for (int ring = first; ring - 1 < distance; ring++)
        {
            for (int x = -ring; x <= ring; x++)
            {
                for (int y = -ring; y <= ring; y += Math.Abs(x) == ring ? 1 : 2 * ring)
                    CheckCandidate(new GridPoint(middle.x + x, middle.y + y));
            }
        }
        return nearest;

        // Checking one square per tile is enough here.
        bool IsLandAt(int ring)
        {
            for (int i = -ring; i < ring + WorldMapGenerator.mapScale; i += WorldMapGenerator.mapScale)
            {
                int along = Math.Min(i, ring);
                if (IsLand(along, ring) || IsLand(along, -ring) || IsLand(ring, along) || IsLand(-ring, along))
                    return true;
            }
            return false;
        }

        bool IsLand(int x, int y) => IsOpenGround(worldGen.GridToWorld(new GridPoint(middle.x + x, middle.y + y)));

        void CheckCandidate(GridPoint at)
        {
            if (!IsOpenGround(worldGen.GridToWorld(at)))
                return;
            var node = NodeAt(at);
            float nodeDistance = Vector3.Distance(node.worldPosition, position);
            bool isNearer = nodeDistance < distance
                || nodeDistance == distance && (nearest == null || NodeDistance(startNode, node) < NodeDistance(startNode, nearest));
            if (isNearer && node.walkable && (node.isFree ??= mapColliders.IsPassable(Self, node.worldPosition)))
                (nearest, distance) = (node, nodeDistance);
        }
    }

    /// <param name="stuck">Whether the player overlaps another unit. Until the path leaves it, no unit blocks the path.</param>
    void Astar(bool stuck)
    {
        Node? best = null;
        float bestDistance = float.MaxValue;
        while (best != endNode && closedSet.Count < MaxSearch && openSet.PopItem() is { } current)
        {
            stuck = stuck && !mapColliders.IsPassable(Self, current.worldPosition);
            GetNeighbours(current);
            foreach (var next in neighbours)
            {
                if (!IsBetter(current, next) || !CanStep(current, next, stuck) || !SetPath(current, next)
                    || next.gridPosition != endNode.gridPosition)
                    continue;
                endNode.parent = current;
                best = endNode;
                break;
            }
            if (best == endNode)
                break;
            closedSet.Add(current);
            if (walkingDistance == null && closedSet.Count == LongSearch)
                UseWalkingDistances();
            float distance = Vector3.Distance(current.worldPosition, endNode.worldPosition);
            if (distance < bestDistance)
                (best, bestDistance) = (current, distance);
        }
        for (var node = best; node?.parent != null; node = node.parent)
            pathFound.Add(node);
        if (best != null)
            pathFound.Add(startNode);
        pathFound.Reverse();
    }

    /// <summary>Switches the remaining search to walking distances.</summary>
    void UseWalkingDistances()
    {
        walkingDistance = new LandDistance(worldGen, endNode.worldPosition);
        var open = new List<Node>();
        while (openSet.PopItem() is { } node)
            open.Add(node);
        foreach (var node in open)
        {
            node.hCost = CostToGoal(node);
            openSet.PushItem(node);
        }
    }

    /// <summary>Walking distances count a little more, so that a long search doesn't try all paths of the same length.</summary>
    int CostToGoal(Node node) =>
        walkingDistance == null ? NodeDistance(node, endNode) : walkingDistance.CostFrom(node.worldPosition) / 4 * 5;

    bool CanStep(Node current, Node next, bool stuck)
    {
        if (!next.walkable || Vector3.Distance(next.worldPosition, startNode.worldPosition) > searchRaiuds)
            return false;
        var target = next.gridPosition == endNode.gridPosition ? endNode.worldPosition : next.worldPosition;
        return stuck || (next.isFree ??= mapColliders.IsPassable(Self, target))
            && mapColliders.IsPassable(Self, (current.worldPosition + target) / 2);
    }

    /// <summary>Checked first, because most neighbours are already known, and checking for units in the way is slow.</summary>
    /// <returns>Whether the path through the current node is better than the known one.</returns>
    bool IsBetter(Node current, Node next) =>
        !openSet.Contains(next) && !closedSet.Contains(next) || current.gCost + NodeDistance(current, next) < next.gCost;

    /// <summary>Saves the path through the current node.</summary>
    /// <returns>Whether this is the first path to the node.</returns>
    bool SetPath(Node current, Node next)
    {
        bool open = openSet.Contains(next);
        bool closed = closedSet.Contains(next);
        (next.parent, next.gCost) = (current, current.gCost + NodeDistance(current, next));
        if (open)
        {
            openSet.SortUp(next);
            return false;
        }
        if (!closed)
            next.hCost = CostToGoal(next);
        closedSet.Remove(next);
        openSet.PushItem(next);
        return !closed;
    }

    void GetNeighbours(Node node)
    {
        neighbours.Clear();
        for (int x = node.gridPosition.x - 1; x <= node.gridPosition.x + 1; x++)
        {
            for (int y = node.gridPosition.y - 1; y <= node.gridPosition.y + 1; y++)
            {
                var cell = new GridPoint(x, y);
                if (cell != node.gridPosition && IsGridPosValid(cell))
                    neighbours.Add(NodeAt(cell));
            }
        }
    }

    Node NodeAt(GridPoint cell)
    {
        if (nodes.TryGetValue(cell, out var node))
            return node;
        nodes[cell] = node = nodePool.TryPop(out var spare) ? spare : new Node();
        node.gridPosition = cell;
        node.isFree = null;
        node.worldPosition = worldGen.GridToWorld(cell) + new Vector3(0.5f, 0, 0.5f);
        node.walkable = IsOpenLand(node.worldPosition);
        return node;
    }

    /// <summary>Some types of levels lock land that is open on the map itself.</summary>
    bool IsOpenLand(Vector3 position) => GameApp.Instance?.LevelManager?.WorldMap?.IsLand(position) ?? IsOpenGround(position);

    bool NodeWalkable(Node node) => IsOpenGround(worldGen.GridToWorld(node.gridPosition));

    bool IsOpenGround(Vector3 position)
    {
        var tile = worldGen.WorldToTile(position);
        return WorldMapManager.GroundWalkable(worldGen.GetTileInfo(tile.x, tile.y).value);
    }

    static int NodeDistance(Node a, Node b)
    {
        var offset = new Vector2(a.gridPosition.x - b.gridPosition.x, a.gridPosition.y - b.gridPosition.y);
        return (int)(offset.Length() * CostOfStep);
    }

    void ClearData()
    {
        foreach (var node in nodes.Values)
            nodePool.Push(node);
        nodes.Clear();
        openSet.Clear();
        closedSet.Clear();
        pathFound.Clear();
        walkingDistance = null;
    }
}

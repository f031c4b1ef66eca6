using System.Numerics;

namespace Servers;

/// <summary>Where in a room somebody can stand, and walk away from.</summary>
sealed class WalkablePlace(Room room, ulong role)
{
    /// <summary>Builders place things in such steps, so that no gap between them is passed over.</summary>
    const float Step = 0.5f;

    /// <summary>Clients let no player come nearer to what stands in the way.</summary>
    const float PlayerRadius = 0.5f;

    /// <summary>From a place between others to the nearest on the grid, even past the corner of something.</summary>
    const float Beside = 0.8f;

    /// <summary>In steps. Land that goes on so far is open.</summary>
    const int SearchRadius = 32;

    /// <summary>Gates open, and what players have set up shuts nobody in.</summary>
    readonly Structure[] walls = room.Owner == role ? [] :
        [.. room.Entities.OfType<Structure>().Where(structure => structure is { BlocksBuilding: true, Kind.IsGate: false, Record.By: 0 })];

    /// <returns>The place itself where that is possible.</returns>
    public Vector2 Nearest(Vector2 wanted)
    {
        if (room.HalfSize > 0)
            wanted = Vector2.Clamp(wanted, new Vector2(-room.HalfSize), new Vector2(room.HalfSize));
        var (places, isOpen) = FindPlaces(wanted, Step, SearchRadius);
        if (!isOpen)
        {
            // An islet, or the open sea: the land is found on the whole map, tile by tile.
            var (land, _) = FindPlaces(Vector2.Zero, Terrain.TileSize, (int)(room.HalfSize / Terrain.TileSize));
            if (land.Count > 0)
                places = FindPlaces(land.MinBy(tile => Vector2.Distance(tile, wanted)), Step, SearchRadius).Places;
        }
        if (places.Count == 0)
            return Vector2.Zero;
        return IsWalkable(wanted) && places.Exists(place => Vector2.Distance(place, wanted) < Beside)
            ? wanted
            : places.MinBy(place => (room.Terrain?.Value.IsFree(place, room: 0) == false, Vector2.Distance(place, wanted)));
    }

    /// <summary>Looks for places from which one comes far.</summary>
    /// <param name="around">So many steps to each side.</param>
    /// <returns>Where that is nowhere, the largest piece of land.</returns>
    (List<Vector2> Places, bool IsOpen) FindPlaces(Vector2 middle, float step, int around)
    {
        int side = 2 * around + 1;
        var (left, top) = (MathF.Round(middle.X / step) - around, MathF.Round(middle.Y / step) - around);
        bool[] unseen = new bool[side * side];
        for (int i = 0; i < unseen.Length; i++)
            unseen[i] = IsWalkable(PlaceOf(i));
        foreach (var wall in walls)
            Block(wall);
        var (open, largest, piece) = (new List<int>(), new List<int>(), new List<int>());
        for (int first = 0; first < unseen.Length; first++)
        {
            bool isOpen = false;
            Take(first);
            for (int i = 0; i < piece.Count; i++)
            {
                var (x, y) = (piece[i] % side, piece[i] / side);
                isOpen |= x == 0 || y == 0 || x == side - 1 || y == side - 1;
                if (x > 0)
                    Take(piece[i] - 1);
                if (x < side - 1)
                    Take(piece[i] + 1);
                if (y > 0)
                    Take(piece[i] - side);
                if (y < side - 1)
                    Take(piece[i] + side);
            }
            if (isOpen)
                open.AddRange(piece);
            else if (piece.Count > largest.Count)
                (piece, largest) = (largest, piece);
            piece.Clear();
        }
        return ((open.Count > 0 ? open : largest).ConvertAll(PlaceOf), open.Count > 0);

        Vector2 PlaceOf(int i) => new Vector2(left + i % side, top + i / side) * step;

        void Take(int i)
        {
            if (!unseen[i])
                return;
            unseen[i] = false;
            piece.Add(i);
        }

        void Block(Structure wall)
        {
            float reach = wall.Radius + PlayerRadius;
            var (from, to) = ((wall.Position - new Vector2(reach)) / step, (wall.Position + new Vector2(reach)) / step);
            for (int y = Math.Max(0, (int)(from.Y - top)); y <= Math.Min(side - 1, to.Y - top); y++)
            {
                for (int x = Math.Max(0, (int)(from.X - left)); x <= Math.Min(side - 1, to.X - left); x++)
                    unseen[y * side + x] &= Vector2.Distance(wall.Position, PlaceOf(y * side + x)) >= reach;
            }
        }
    }

    bool IsWalkable(Vector2 place) =>
        room.Contains(place) && room.Terrain?.Value.GroundAt(place) is not (Ground.Impassable or >= Ground.Water);
}

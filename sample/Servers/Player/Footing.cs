using System.Numerics;

namespace Servers;

/// <summary>Where in a room somebody can stand, and walk away from.</summary>
sealed class Footing(Room room, ulong role)
{
    /// <summary>Builders place things in such steps, so that no gap between them is passed over.</summary>
    const float Step = 0.5f;

    /// <summary>Clients let no player come nearer to what stands in the way.</summary>
    const float Foot = 0.5f;

    /// <summary>From a place between others to the nearest on the grid, even past the corner of something.</summary>
    const float Beside = 0.8f;

    /// <summary>In steps. Land that goes on so far is open; around those who are far out at sea more is looked at.</summary>
    const int Near = 32;
    const int Farthest = 512;

    /// <summary>Gates open, and what somebody can take away himself doesn't shut him in.</summary>
    readonly Structure[] walls = room.Owner == role ? [] :
        [.. room.All.OfType<Structure>().Where(thing => thing is { IsInTheWay: true, Kind.IsGate: false } && thing.Record.By != role)];

    /// <returns>The place itself where that is possible.</returns>
    public Vector2 Nearest(Vector2 wanted)
    {
        if (room.Reach > 0)
            wanted = Vector2.Clamp(wanted, new Vector2(-room.Reach), new Vector2(room.Reach));
        for (int around = Near; around <= Farthest; around *= 2)
        {
            var places = OpenAround(wanted, around);
            if (places.Count == 0)
                continue;
            return Carries(wanted) && places.Exists(place => Vector2.Distance(place, wanted) < Beside)
                ? wanted
                : places.MinBy(place => (room.Land?.Value.IsFree(place, room: 0) == false, Vector2.Distance(place, wanted)));
        }
        return Vector2.Zero;
    }

    /// <summary>From where one comes far. Where that is nowhere, the largest piece of land.</summary>
    List<Vector2> OpenAround(Vector2 middle, int around)
    {
        var (left, top) = ((int)MathF.Round(middle.X / Step) - around, (int)MathF.Round(middle.Y / Step) - around);
        var (right, bottom) = (left + 2 * around, top + 2 * around);
        var unseen = new HashSet<(int X, int Y)>();
        for (int x = left; x <= right; x++)
        {
            for (int y = top; y <= bottom; y++)
            {
                var place = new Vector2(x, y) * Step;
                if (Carries(place) && Array.TrueForAll(walls, wall => Vector2.Distance(wall.Place, place) >= wall.Width + Foot))
                    unseen.Add((x, y));
            }
        }
        var (open, largest) = (new List<Vector2>(), new List<Vector2>());
        while (unseen.Count > 0)
        {
            var piece = new List<(int X, int Y)> { unseen.First() };
            unseen.Remove(piece[0]);
            for (int i = 0; i < piece.Count; i++)
            {
                var (x, y) = piece[i];
                piece.AddRange(new[] { (x - 1, y), (x + 1, y), (x, y - 1), (x, y + 1) }.Where(unseen.Remove));
            }
            var places = piece.ConvertAll(static place => new Vector2(place.X, place.Y) * Step);
            if (piece.Exists(place => place.X == left || place.X == right || place.Y == top || place.Y == bottom))
                open.AddRange(places);
            else if (places.Count > largest.Count)
                largest = places;
        }
        return open.Count > 0 ? open : largest;
    }

    bool Carries(Vector2 place) =>
        room.Holds(place) && room.Land?.Value.GroundAt(place) is not (Ground.Impassable or >= Ground.Water);
}

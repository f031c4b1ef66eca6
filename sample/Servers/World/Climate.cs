using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>How warm it is, by the hour, the weather and the ground, and beside a fire.</summary>
sealed class Climate(Room room, Hours hours, Structures structures)
{
    const int Ice = -22;

    /// <summary>By so much a fire warms, as far as that.</summary>
    const int Fire = 26;
    const float FireReach = 5;

    /// <returns>Degrees.</returns>
    public int At(Vector2 place)
    {
        int air = hours.Warmth;
        if (room.Terrain!.Value.GroundAt(place) == Ground.Ice)
            air += Ice;
        return IsByFire(place) ? Math.Max(air + Fire, BodyRules.Pleasant) : air;
    }

    public bool IsDark(Vector2 place) => hours.Phase == day_night_type.Night && !IsLit(place);

    /// <summary>Whether a light shines as far as that, be it one in somebody's hand. By day, too.</summary>
    public bool IsLit(Vector2 place) => structures.IsLit(place) || room.Terrain!.Value.IsLit(place)
        || room.Players.Any(player => Vector2.Distance(player.PositionAt(room.Now), place) < Belongings.LightOf(player));

    public bool IsByFire(Vector2 place) => structures.DistanceToFire(place, FireReach) < FireReach;
}

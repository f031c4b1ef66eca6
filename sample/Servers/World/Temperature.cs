using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>The temperature at a position. It depends on the time of day, weather, ground and fires.</summary>
sealed class Temperature(Room room, DayAndWeather dayAndWeather, Structures structures)
{
    /// <summary>How many degrees ice on the ground adds.</summary>
    const int Ice = -22;

    /// <summary>How many degrees a fire adds to its surroundings.</summary>
    const int Fire = 26;

    /// <summary>The distance up to which a fire warms.</summary>
    const float FireReach = 5;

    /// <returns>In degrees.</returns>
    public int At(Vector2 position)
    {
        int air = dayAndWeather.Warmth;
        if (room.Terrain!.Value.GroundAt(position) == Ground.Ice)
            air += Ice;
        return IsByFire(position) ? Math.Max(air + Fire, VitalsRules.Pleasant) : air;
    }

    public bool IsDark(Vector2 position) =>
        dayAndWeather is { Phase: day_night_type.Night, IsFullMoon: false } && !IsLit(position);

    /// <summary>Whether a light reaches the position, even by day. Lights in players' hands count.</summary>
    public bool IsLit(Vector2 position) => structures.IsLit(position) || room.Terrain!.Value.IsLit(position)
        || room.Players.Any(player => Vector2.Distance(player.PositionAt(room.Now), position) < Inventory.LightOf(player));

    public bool IsByFire(Vector2 position) => structures.DistanceToFire(position, FireReach) < FireReach;
}

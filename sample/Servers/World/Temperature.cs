using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>The temperature at a place. It depends on the time of day, weather, ground and fires.</summary>
sealed class Temperature(Room room, DayAndWeather dayAndWeather, Structures structures)
{
    const int Ice = -22;

    /// <summary>How many degrees a fire adds, and within which distance.</summary>
    const int Fire = 26;
    const float FireReach = 5;

    /// <returns>In degrees.</returns>
    public int At(Vector2 place)
    {
        int air = dayAndWeather.Warmth;
        if (room.Terrain!.Value.GroundAt(place) == Ground.Ice)
            air += Ice;
        return IsByFire(place) ? Math.Max(air + Fire, VitalsRules.Pleasant) : air;
    }

    public bool IsDark(Vector2 place) => dayAndWeather.Phase == day_night_type.Night && !IsLit(place);

    /// <summary>Whether a light reaches the place, even by day. Lights in players' hands count.</summary>
    public bool IsLit(Vector2 place) => structures.IsLit(place) || room.Terrain!.Value.IsLit(place)
        || room.Players.Any(player => Vector2.Distance(player.PositionAt(room.Now), place) < Inventory.LightOf(player));

    public bool IsByFire(Vector2 place) => structures.DistanceToFire(place, FireReach) < FireReach;
}

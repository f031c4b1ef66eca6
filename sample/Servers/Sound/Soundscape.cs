using Tovrin;

namespace Servers;

/// <summary>Lets players hear the place around them: the hour and the weather, the sea and the fires that are near.</summary>
sealed class Soundscape(Room room, Hours hours, Lazy<Terrain> land, Structures structures) : RoomSystem
{
    /// <summary>How far off they are heard, in steps.</summary>
    const float SeaReach = 18;
    const float FireReach = 10;

    /// <summary>So many seconds of the day the birds wake.</summary>
    const double DawnLength = 90;

    readonly Dictionary<Player, HeardSounds> players = [];
    readonly IntervalTimer beat = new(0.25);

    string Air => (hours.Precipitation, hours.Phase) switch
    {
        ("rain", _) => "ambience/rain",
        ("snow", _) => "ambience/wind",
        (_, day_night_type.Day) => hours.PhaseAge < DawnLength ? "ambience/dawn" : "ambience/meadow_day",
        _ => "ambience/meadow_night",
    };

    public override void Enter(Player player)
    {
        players.Add(player, new HeardSounds(player));
        Listen(player);
    }

    public override void Leave(Player player) => players.Remove(player);

    public override void Tick(double seconds)
    {
        if (!beat.IsDue(seconds))
            return;
        room.ForEach(room.Players, Listen);
    }

    void Listen(Player player)
    {
        var ears = players[player];
        var place = player.PositionAt(room.Now);
        ears.Breathe(Air);
        ears.Hear("ambience/shore", Loudness(land.Value.DistanceToWater(place, SeaReach), SeaReach));
        ears.Hear("ambience/campfire", Loudness(structures.DistanceToFire(place, FireReach), FireReach));
    }

    static float Loudness(float distance, float reach)
    {
        float near = 1 - distance / reach;
        return near * near;
    }
}

using Tovrin;

namespace Servers;

/// <summary>Plays the ambient sounds: those of the time of day and the weather, and of the sea and fires nearby.</summary>
sealed class Soundscape(Room room, DayAndWeather dayAndWeather, Lazy<Terrain> terrain, Structures structures) : RoomSystem
{
    // How far the sea and fires can be heard, in units.
    const float SeaReach = 18;
    const float FireReach = 10;

    /// <summary>How many seconds the birds sing in the morning.</summary>
    const double DawnLength = 90;

    readonly Dictionary<Player, PlayerSounds> players = [];
    readonly IntervalTimer timer = new(interval: 0.25);

    string Ambience => (dayAndWeather.Precipitation, dayAndWeather.Phase) switch
    {
        ("rain", _) => "ambience/rain",
        ("snow", _) => "ambience/wind",
        (_, day_night_type.Day) => dayAndWeather.PhaseAge < DawnLength ? "ambience/dawn" : "ambience/meadow_day",
        _ => "ambience/meadow_night",
    };

    public override void Enter(Player player)
    {
        players.Add(player, new PlayerSounds(player));
        Update(player);
    }

    public override void Leave(Player player) => players.Remove(player);

    public override void Tick(double seconds)
    {
        if (!timer.IsDue(seconds))
            return;
        room.ForEach(room.Players, Update);
    }

    void Update(Player player)
    {
        var sounds = players[player];
        var position = player.PositionAt(room.Now);
        sounds.SetAmbience(Ambience);
        sounds.SetVolume("ambience/shore", Loudness(terrain.Value.DistanceToWater(position, SeaReach), SeaReach));
        sounds.SetVolume("ambience/campfire", Loudness(structures.DistanceToFire(position, FireReach), FireReach));
    }

    static float Loudness(float distance, float reach)
    {
        float closeness = 1 - distance / reach;
        return closeness * closeness;
    }
}

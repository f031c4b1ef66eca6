using Tovrin;

namespace Servers;

sealed class DayAndWeather(Room room) : RoomSystem
{
    static readonly Rules rules = Json.Table<Rules>("dayandweather");
    static readonly uint dayLength = (uint)rules.Phases.Sum(phase => phase.Seconds);

    /// <summary>The part of the day that clients were last notified of.</summary>
    int sentPhase = At(room.Realm.Clock.Now).Phase;
    double secondsSinceSent;

    // The owner of a home can choose these, see Fix.
    int fixedPhase;
    string? fixedWeather;

    public day_night_type Phase => rules.Phases[Now.Phase].Phase;

    /// <summary>The number of parts in a day.</summary>
    public static int Phases => rules.Phases.Length;

    /// <summary>Whether the moon lights the night. Clients calculate this from the number of the day, too.</summary>
    public bool IsFullMoon => (Day + 1) % rules.MonthDays == rules.FullMoon;

    /// <summary>How many seconds the current part of the day has lasted.</summary>
    public double PhaseAge => rules.Phases[Now.Phase].Seconds - Now.Left;

    /// <summary>The client's name for rain and snow. It stays the same during a part of the day.</summary>
    public string Precipitation => fixedWeather ?? ((Day * rules.Phases.Length + Now.Phase) % rules.PartsBetweenRain != rules.FirstRain
        ? "none"
        : Season == season_type.Winter ? "snow" : "rain");

    /// <summary>The temperature of the air in degrees.</summary>
    public int Warmth => rules.Phases[Now.Phase].Warmth + (Season == season_type.Winter ? rules.Winter : 0)
        + (Precipitation == "none" ? 0 : rules.Wet);

    int Day => (int)(room.Realm.Clock.Now / dayLength);

    /// <summary>The first season is summer.</summary>
    season_type Season => (season_type)((Day / rules.SeasonDays + 1) % 4 + 1);

    /// <summary>The index of the current part of the day, and the seconds until it ends.</summary>
    (int Phase, double Left) Now =>
        fixedPhase == 0 ? At(room.Realm.Clock.Now) : (fixedPhase - 1, rules.Phases[fixedPhase - 1].Seconds / 2.0);

    /// <param name="time">When players go to sleep.</param>
    /// <returns>When they get up: at once by day, otherwise in the morning.</returns>
    public static double Morning(double time) =>
        rules.Phases[At(time).Phase].Phase == day_night_type.Day ? time : (Math.Floor(time / dayLength) + 1) * dayLength;

    /// <summary>Sets the part of the day and the weather, which then stay the same.</summary>
    /// <param name="phase">From 1; 0 lets time pass.</param>
    /// <param name="weather">See <see cref="Precipitation"/>. Null lets it change.</param>
    public void Fix(int phase, string? weather) => (fixedPhase, fixedWeather) = (phase, weather);

    public override void Enter(Player player)
    {
        // An empty room misses changes. Without this, the next tick would send the time again, and clients would fade from day to night.
        if (room.Players.Count == 1)
            sentPhase = Now.Phase;
        player.Send(ServerMessageID.ServerDayChangeNtf, Describe());
        player.Send(ServerMessageID.ServerWorldMoistureNtf, new Server_World_Moisture_Ntf { WorldMoisture = DescribeWeather() });
    }

    public override void Tick(double seconds)
    {
        // Clients continue the time by themselves. A fixed time must be sent again.
        const double resendInterval = 60;
        secondsSinceSent += seconds;
        int phase = Now.Phase;
        if (phase == sentPhase && (fixedPhase == 0 || secondsSinceSent < resendInterval))
            return;
        (sentPhase, secondsSinceSent) = (phase, 0);
        foreach (var player in room.Players)
            Enter(player);
    }

    static (int Phase, double Left) At(double time)
    {
        double timeInPhase = time % dayLength;
        int phase = 0;
        while (timeInPhase >= rules.Phases[phase].Seconds)
            timeInPhase -= rules.Phases[phase++].Seconds;
        return (phase, rules.Phases[phase].Seconds - timeInPhase);
    }

    Server_Day_Change_Ntf Describe() => new()
    {
        DayOrNight = Phase,
        NextDayStatusTime = (uint)(room.UnixTime + Now.Left),
        Periods = { rules.Phases.Select(phase => phase.Seconds) },
        PassDay = (uint)Day + 1,
        SeasonStart = season_type.Summer,
        Season = Season,
        SeasonPeriods = new season_length
        {
            Springlength = (uint)rules.SeasonDays,
            Summerlength = (uint)rules.SeasonDays,
            Autumnlength = (uint)rules.SeasonDays,
            Winterlength = (uint)rules.SeasonDays,
        },
    };

    /// <summary>In winter, there is always snow on the ground, but not on the floor and the furniture of houses.</summary>
    WorldMoisture DescribeWeather()
    {
        bool isSnowy = Season == season_type.Winter && room.Type != WorldType.WorldHouse;
        return new WorldMoisture
        {
            PrecipType = Precipitation,
            IsSnowCovered = isSnowy,
            SnowLevel = isSnowy ? 80 : 0,
        };
    }

    /// <param name="Phases">The parts of a day, from the morning.</param>
    /// <param name="MonthDays">The same as in the client's tables.</param>
    /// <param name="FullMoon">The day of the month with a full moon.</param>
    /// <param name="PartsBetweenRain">Counted in parts of a day, like <paramref name="FirstRain"/>.</param>
    /// <param name="Winter">Degrees that winter adds to the temperature, like <paramref name="Wet"/> for rain and snow.</param>
    sealed record Rules(
        PhaseRow[] Phases, int SeasonDays, int MonthDays, int FullMoon, int PartsBetweenRain, int FirstRain, int Winter, int Wet);

    sealed record PhaseRow(day_night_type Phase, uint Seconds, int Warmth);
}

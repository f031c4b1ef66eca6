using Tovrin;

namespace Servers;

/// <summary>The time of day in a room. It passes only while somebody is there, and is kept when nobody is.</summary>
sealed class Hour
{
    /// <summary>A day, from the morning on, in seconds.</summary>
    static readonly (day_night_type Phase, uint Length)[] phases =
        [(day_night_type.Day, 480), (day_night_type.Dusk, 360), (day_night_type.Night, 360)];

    static readonly uint dayLength = (uint)phases.Sum(phase => phase.Length);

    /// <summary>Newcomers arrive as the evening begins.</summary>
    const double FirstHour = 465;

    const uint SeasonLength = 10;

    readonly RecordFolder<HourRecord> files;
    readonly string room;
    double time;

    public Hour(string folder, string room)
    {
        (files, this.room) = (new RecordFolder<HourRecord>(folder), room);
        time = files.Load(room)?.Seconds ?? FirstHour;
    }

    public day_night_type Phase => Now.Phase;

    /// <summary>The first one is summer.</summary>
    season_type Season => (season_type)(((uint)(time / dayLength) / SeasonLength + 1) % 4 + 1);

    (day_night_type Phase, double Left) Now
    {
        get
        {
            double left = time % dayLength;
            foreach (var (phase, length) in phases)
            {
                if (left < length)
                    return (phase, length - left);
                left -= length;
            }
            throw new InvalidOperationException("No day is longer than its phases");
        }
    }

    /// <returns>Whether another phase of the day has begun.</returns>
    public bool Pass(double seconds)
    {
        var before = Phase;
        time += seconds;
        if (Phase == before)
            return false;
        Save();
        return true;
    }

    public void Save() => files.Save(room, new HourRecord(time));

    /// <summary>Times are in seconds, as the room's own.</summary>
    public Server_Day_Change_Ntf Describe(DateTimeOffset now)
    {
        uint day = (uint)(time / dayLength);
        return new Server_Day_Change_Ntf
        {
            DayOrNight = Phase,
            NextDayStatusTime = (uint)now.AddSeconds(Now.Left).ToUnixTimeSeconds(),
            Periods = { phases.Select(phase => phase.Length) },
            PassDay = day + 1,
            SeasonStart = season_type.Summer,
            Season = Season,
            SeasonPeriods = new season_length
            {
                Springlength = SeasonLength,
                Summerlength = SeasonLength,
                Autumnlength = SeasonLength,
                Winterlength = SeasonLength,
            },
        };
    }

    /// <summary>It holds for a part of the day. Now and then it rains; in winter snow lies, and falls instead.</summary>
    public WorldMoisture DescribeWeather()
    {
        const int partsBetweenRain = 5;
        const int firstRain = 3;
        int part = (int)(time / dayLength) * phases.Length + Array.FindIndex(phases, phase => phase.Phase == Phase);
        bool winter = Season == season_type.Winter;
        return new WorldMoisture
        {
            PrecipType = part % partsBetweenRain != firstRain ? "none" : winter ? "snow" : "rain",
            IsSnowCovered = winter,
            SnowLevel = winter ? 80 : 0,
        };
    }

    /// <param name="Seconds">Since the first morning.</param>
    sealed record HourRecord(double Seconds);
}

using Tovrin;

namespace Game;

/// <summary>The calendar and the weather of a level, as the server reports them.</summary>
[ForScripts]
public class WeatherData
{
    public const int PERIOD_NUM = 3;
    public const int SEASON_NUM = 4;

    const int FullMoon = 5;

    /// <summary>The text id for a world without seasons. The names of the seasons follow, starting with spring.</summary>
    const int NoSeason = 10300001;

    /// <summary>The phase of the moon for each day of the month.</summary>
    static readonly int[] phaseRules = [0, 1, 2, 2, 2, 3, 3, 3, 4, 4, 4, 5, 6, 6, 6, 7, 7, 7, 8, 8, 8];

    /// <summary>The type of precipitation.</summary>
    [ForScripts]
    public enum WeatherTypeE
    {
        fine,
        rain,
        snow,
        sandstorm,
    }

    /// <summary>The weather that players can choose for their home.</summary>
    [ForScripts]
    public enum HomeWeatherType
    {
        none,
        day,
        night,
        sunny,
    }

    public int DAYS_NUM_PER_MONTH { get; set; } = 1;

    /// <summary>How often the server has sent the time of day. The first time, the colours change without a transition.</summary>
    public int timesSetDayData { get; set; }

    /// <summary>The part of the day. The server sends it when the player enters a room, when it changes, and sometimes in between.</summary>
    public day_night_type DayType { get; set; } = day_night_type.Day;

    public season_type SeasonType { get; set; } = season_type.Spring;

    public float Moisture { get; set; }

    public bool IsSnowCovered { get; set; }

    /// <summary>From 0 to 1, like <see cref="sandstormlevel"/>.</summary>
    public float snowlevel { get; set; }

    public float sandstormlevel { get; set; }

    public WeatherTypeE WeatherType { get; set; }

    public bool BWind { get; set; }

    /// <summary>When the time of day changes next, in seconds since 1970 UTC.</summary>
    public uint NextDayStatusTime { get; private set; }

    /// <summary>How many seconds day, dusk and night last.</summary>
    public uint[] PeriodsTimes { get; } = [5, 6, 5];

    /// <summary>The length of each season in days, starting with spring. At least 1.</summary>
    public int[] SeasonDay { get; } = [1, 1, 1, 1];

    /// <summary>The current day. The first day of <see cref="seasonStart"/> is 1.</summary>
    public int PassDay { get; set; }

    public season_type seasonStart { get; private set; } = season_type.Spring;

    /// <summary>The strength of the colour effect for low sanity, from 0 to 1.</summary>
    public float WeatherColorDamping { get; set; }

    /// <summary>Adds the time of day, the season and the weather to the tags.</summary>
    public virtual void CollectTag(TagKeyProp tag)
    {
        if (BWind)
            tag.AddOneTag(TagProp.tag_blown);
        tag.AddOneTag(DayType switch
        {
            day_night_type.Day => TagProp.tag_day,
            day_night_type.Dusk => TagProp.tag_dusk,
            day_night_type.Night => TagProp.tag_night,
            _ => 0,
        });
        tag.AddOneTag(SeasonType switch
        {
            season_type.Spring => TagProp.tag_spring,
            season_type.Summer => TagProp.tag_summer,
            season_type.Autumn => TagProp.tag_autumn,
            season_type.Winter => TagProp.tag_winter,
            _ => 0,
        });
        tag.AddOneTag(WeatherType switch
        {
            WeatherTypeE.fine => TagProp.tag_fine,
            WeatherTypeE.rain => TagProp.tag_rain,
            WeatherTypeE.snow => TagProp.tag_snow,
            _ => 0,
        });
    }

    public int SeasonInt => (int)SeasonType - 1;

    public int DayInMonth => PassDay % DAYS_NUM_PER_MONTH is var day and not 0 ? day : DAYS_NUM_PER_MONTH;

    public int DayInSeason
    {
        get
        {
            int season = IndexOf(seasonStart);
            int day = PassDay <= 0 ? PassDay : (int)((PassDay - 1) % SeasonDay.Sum(static length => (long)length)) + 1;
            while (day > SeasonDay[season])
            {
                day -= SeasonDay[season];
                season = (season + 1) % SEASON_NUM;
            }
            return day == 0 ? SeasonDay[season] : day;
        }
    }

    public string GetSeasonString() => LanguageManager.Instance.GetText(NoSeason + (int)SeasonType);

    public int DaysCurSeason => SeasonDay[IndexOf(SeasonType)];

    public int MoonPhase => phaseRules[Math.Clamp(DayInMonth, 0, phaseRules.Length - 1)];

    /// <summary>The days until the next season, including today.</summary>
    public int DaysToNextSeason() => DaysCurSeason - DayInSeason + 1;

    /// <summary>The days until the season starts. If it is the current one, until it starts again.</summary>
    public int DaysToNextSeason(season_type next)
    {
        int days = DaysToNextSeason();
        int season = IndexOf(SeasonType);
        for (int i = 0; i < SEASON_NUM; i++)
        {
            season = (season + 1) % SEASON_NUM;
            if (season == (int)next - 1)
                break;
            days += SeasonDay[season];
        }
        return days;
    }

    public bool CheckIsFullMoonNight() => MoonPhase == FullMoon && DayType == day_night_type.Night;

    public void SetDayData(Server_Day_Change_Ntf notice)
    {
        timesSetDayData++;
        (DayType, PassDay, NextDayStatusTime) = (notice.DayOrNight, (int)notice.PassDay, notice.NextDayStatusTime);
        for (int i = 0; i < Math.Min(notice.Periods.Count, PERIOD_NUM); i++)
            PeriodsTimes[i] = notice.Periods[i];
        if (notice.SeasonPeriods is not { } seasons)
            return;
        uint[] lengths = [seasons.Springlength, seasons.Summerlength, seasons.Autumnlength, seasons.Winterlength];
        for (int i = 0; i < SEASON_NUM; i++)
            SeasonDay[i] = Math.Max((int)lengths[i], 1);
        (seasonStart, SeasonType) = (notice.SeasonStart, notice.Season);
    }

    /// <summary>The index of a season. Unknown seasons, and worlds without any, count as spring.</summary>
    static int IndexOf(season_type season) => (int)season is > 0 and <= SEASON_NUM ? (int)season - 1 : 0;
}

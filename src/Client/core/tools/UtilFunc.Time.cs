using System.Globalization;
using Engine;

namespace Game;

public static partial class UtilFunc
{
    /// <summary>Long tasks wait for a frame each time this much game time has passed.</summary>
    const double LoadStepSeconds = 30;

    static int clientAhead;
    static double stepStart;

    /// <summary>Whether a long task should wait for the next frame now.</summary>
    public static bool CanBYieldReturnNull
    {
        get
        {
            if (stepStart == 0)
                stepStart = Timer.CurTime;
            if (Timer.CurTime - stepStart <= LoadStepSeconds)
                return false;
            stepStart = Timer.CurTime;
            return true;
        }
    }

    /// <summary>Seconds since 1970 UTC, by the system clock.</summary>
    public static int ClientNow() => Seconds(Clock.UtcNow);

    /// <summary>Synchronizes with the server's clock. Later changes of the system clock don't affect <see cref="ServerNow"/>.</summary>
    public static void SetServerNow(int serverTime) => clientAhead = Seconds(Clock.SteadyUtcNow) - serverTime;

    public static int ServerNow() => Seconds(Clock.SteadyUtcNow) - clientAhead;

    /// <param name="content">"year/month/day/hour/minute" in local time. 24/0 is the last second of the day.</param>
    public static int ParseTimeSpane(string content)
    {
        int[] parts = content.ToInts('/');
        return LocalSeconds(new DateTime(parts[0], parts[1], parts[2]) + TimeOfDay(parts));
    }

    /// <summary>
    /// Reads only the hour and minute of a text like that of <see cref="ParseTimeSpane"/>. They are in local time, so today is the local
    /// date, too.
    /// </summary>
    public static int GetTodayTimeStepment(string content) => LocalSeconds(Clock.Now.Date + TimeOfDay(content.ToInts('/')));

    /// <summary>Formats the local date of a time in milliseconds since 1970 UTC.</summary>
    public static string ParseDayTimeLong(long time) => Local(time).ToString("d", CultureInfo.CurrentCulture);

    /// <summary>Formats the local time of day.</summary>
    public static string ParseDayTimeShort(long time) => Local(time).ToString("T", CultureInfo.CurrentCulture);

    static TimeSpan TimeOfDay(int[] parts)
    {
        (int hour, int minute) = (parts[3], parts[4]);
        return hour == 24 && minute == 0 ? new TimeSpan(23, 59, 59) : new TimeOnly(hour, minute).ToTimeSpan();
    }

    static int LocalSeconds(DateTime local) => Seconds(local - Clock.Zone.GetUtcOffset(local));

    static int Seconds(DateTime utc) => unchecked((int)((utc - DateTime.UnixEpoch).Ticks / TimeSpan.TicksPerSecond));

    static DateTime Local(long milliseconds) =>
        TimeZoneInfo.ConvertTimeFromUtc(DateTime.UnixEpoch.AddMilliseconds(milliseconds), Clock.Zone);
}

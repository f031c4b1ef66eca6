using System.Globalization;
using Engine;

namespace Game;

public static partial class UtilFunc
{
    /// <summary>Seconds of game time after which a long load gives up a frame.</summary>
    const double LoadStepSeconds = 30;

    static int clientAhead;
    static double stepStart;

    /// <summary>Whether a long task should wait a frame now, so that the picture goes on.</summary>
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

    /// <summary>Seconds since 1970 UTC by this machine's clock.</summary>
    public static int ClientNow() => Seconds(Clock.UtcNow);

    /// <summary>Notes how far this machine's clock is from the server's. It may be set anew while the player is there.</summary>
    public static void SetServerNow(int serverTime) => clientAhead = Seconds(Clock.SteadyUtcNow) - serverTime;

    public static int ServerNow() => Seconds(Clock.SteadyUtcNow) - clientAhead;

    /// <param name="content">"year/month/day/hour/minute", local time; 24/0 is the day's last second.</param>
    public static int ParseTimeSpane(string content)
    {
        int[] parts = content.ToInts('/');
        return LocalSeconds(new DateTime(parts[0], parts[1], parts[2]) + TimeOfDay(parts));
    }

    /// <summary>The hour and minute of such a text, today.</summary>
    public static int GetTodayTimeStepment(string content) => LocalSeconds(Clock.Now.Date + TimeOfDay(content.ToInts('/')));

    /// <summary>The local date of a time in milliseconds since 1970 UTC.</summary>
    public static string ParseDayTimeLong(long time) => Local(time).ToString("d", CultureInfo.CurrentCulture);

    /// <summary>The local time of day of such a time.</summary>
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

using System.Globalization;
using Engine;

namespace Game;

/// <summary>A stopwatch for finding slow code.</summary>
public static class TimeDog
{
    static readonly List<double> times = [];

    /// <summary>Records the current time.</summary>
    public static void Record() => times.Add(Clock.RealTime);

    /// <summary>Logs how many seconds have passed since a recorded time, after the word "timer" in Chinese.</summary>
    /// <param name="format">"{0}" is replaced by the seconds.</param>
    /// <param name="mark">1 for the latest recorded time, 2 for the time before that.</param>
    public static void Log(string format, int mark = 1)
    {
        if (mark >= 1 && mark <= times.Count)
            Engine.Log.Error("计时器：" + string.Format(CultureInfo.InvariantCulture, format, (float)(Clock.RealTime - times[^mark])));
    }
}

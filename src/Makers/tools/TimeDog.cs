using System.Globalization;
using Engine;

namespace Game;

/// <summary>A stopwatch for whoever looks for what takes so long.</summary>
public static class TimeDog
{
    static readonly List<double> times = [];

    /// <summary>Leaves a mark.</summary>
    public static void Record() => times.Add(Clock.RealTime);

    /// <summary>Says how long a mark is ago.</summary>
    /// <param name="format">"{0}" stands for the seconds.</param>
    /// <param name="mark">1 is the latest mark, 2 the one before.</param>
    public static void Log(string format, int mark = 1)
    {
        if (mark >= 1 && mark <= times.Count)
            Engine.Log.Error("计时器：" + string.Format(CultureInfo.InvariantCulture, format, (float)(Clock.RealTime - times[^mark])));
    }
}

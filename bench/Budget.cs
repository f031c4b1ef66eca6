using System.Diagnostics;

namespace Bench;

/// <summary>Something that must stay fast or small.</summary>
/// <param name="Name">What a person types to run it alone, then what is measured.</param>
/// <param name="Limit">The most that is still right.</param>
/// <param name="Measure">Gives the value; called once.</param>
sealed record Budget(string Name, double Limit, string Unit, Func<double> Measure)
{
    /// <summary>Rounds of measuring: other programs only ever make one slower, so the fastest counts.</summary>
    const int Rounds = 3;

    /// <summary>Milliseconds that one call takes: the median of several, after as many to warm up.</summary>
    public static double Milliseconds(Action call, int runs = 31)
    {
        for (int i = 0; i < runs; i++)
            call();
        return Enumerable.Range(0, Rounds).Min(_ => Median(call, runs));
    }

    static double Median(Action call, int runs)
    {
        var times = new double[runs];
        for (int i = 0; i < runs; i++)
        {
            long start = Stopwatch.GetTimestamp();
            call();
            times[i] = Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        }
        Array.Sort(times);
        return times[runs / 2];
    }

    /// <summary>Bytes that one call allocates on this thread, once warm.</summary>
    public static double Bytes(Action call, int runs = 31)
    {
        for (int i = 0; i < runs; i++)
            call();
        long least = long.MaxValue;
        for (int i = 0; i < runs; i++)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            call();
            least = Math.Min(least, GC.GetAllocatedBytesForCurrentThread() - before);
        }
        return least;
    }
}

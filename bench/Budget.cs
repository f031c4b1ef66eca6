using System.Diagnostics;

namespace Bench;

/// <summary>A value that should stay small.</summary>
/// <param name="Name">The subject, a colon and a description. Arguments of the program select subjects.</param>
/// <param name="Limit">
/// Null for times that only mean something beside those of another commit, because computers differ too much.
/// </param>
/// <param name="Measure">Returns the value. Called once.</param>
sealed record Budget(string Name, double? Limit, string Unit, Func<double> Measure)
{
    public Budget(string name, string unit, Func<double> measure) : this(name, Limit: null, unit, measure)
    {
    }

    /// <summary>Only the fastest round counts, because other programs can slow down a round.</summary>
    const int Rounds = 3;

    /// <summary>The same commit can be measured this much slower the next time.</summary>
    const double Tolerance = 1.1;

    public bool IsTime => Unit is "ms" or "µs";

    /// <summary>Prints a value beside its limit and beside the value of another commit.</summary>
    /// <returns>Whether the value is low enough.</returns>
    public bool Report(double? value, double? other)
    {
        string verdict = value switch
        {
            null => "failed",
            _ when value > Limit => $"over the limit of {Limit:0.###}",
            _ when IsTime && value > other * Tolerance => "slower",
            _ => "ok",
        };
        Console.WriteLine($"{Name,-60} {value,10:0.###} {Unit,-3} {other,10:0.###} {verdict}");
        return verdict == "ok";
    }

    /// <summary>Returns the median duration of several calls, after the same number of calls to warm up.</summary>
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

    /// <summary>Returns how many bytes a call allocates on this thread after warming up.</summary>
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

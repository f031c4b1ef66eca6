namespace Servers;

/// <summary>The time of a world, by which it is the same hour in all of its rooms. It passes only while anybody is in one.</summary>
sealed class Days(TimeProvider clock)
{
    readonly Lock gate = new();
    double start;
    long began;
    int here;
    int asleep;

    /// <summary>Seconds since the first morning.</summary>
    public double Now
    {
        get
        {
            lock (gate)
                return here > 0 ? start + clock.GetElapsedTime(began).TotalSeconds : start;
        }
    }

    /// <summary>
    /// Whether a day, or a month, is another one than that of which something is kept. A clock that is put right at midnight doesn't bring
    /// yesterday back, and its presents again.
    /// </summary>
    public static bool IsAnother(int day, int kept) => day != kept && day != kept - 1;

    /// <summary>A room has been kept at that time, so it is no earlier.</summary>
    public void Remember(double time)
    {
        lock (gate)
            start += Math.Max(0, time - Now);
    }

    /// <summary>Somebody lies in a bed, or gets up again. How many there are is told with those who don't.</summary>
    public (int Asleep, int Here) Lie(bool down)
    {
        lock (gate)
        {
            asleep += down ? 1 : -1;
            return (asleep, here);
        }
    }

    /// <summary>Nobody is awake any more, and the night is over.</summary>
    /// <param name="wake">The time at which one gets up who lies down at another.</param>
    /// <returns>Whether it is time to get up.</returns>
    public bool Sleep(Func<double, double> wake)
    {
        lock (gate)
        {
            if (asleep >= here)
                start += wake(Now) - Now;
            return wake(Now) <= Now;
        }
    }

    public void Come()
    {
        lock (gate)
        {
            if (here++ == 0)
                began = clock.GetTimestamp();
        }
    }

    public void Leave()
    {
        lock (gate)
        {
            start = Now;
            began = clock.GetTimestamp();
            here--;
        }
    }
}

namespace Servers;

/// <summary>The time of a world, by which it is the same hour in all of its rooms. It passes only while anybody is in one.</summary>
/// <param name="isInWorld">Whether a role is there still, though it may be in no room.</param>
sealed class WorldClock(TimeProvider clock, Func<ulong, bool> isInWorld)
{
    readonly Lock gate = new();

    /// <summary>Roles that were in a room: they are on the way to the next one, or have left the world.</summary>
    readonly HashSet<ulong> gone = [];
    double start;
    long startedAt;
    int present;
    int asleep;

    /// <summary>Seconds since the first morning.</summary>
    public double Now
    {
        get
        {
            lock (gate)
                return present > 0 ? start + clock.GetElapsedTime(startedAt).TotalSeconds : start;
        }
    }

    /// <summary>
    /// Whether a day, or a month, is another one than that of which something is kept. A clock that is put right at midnight doesn't bring
    /// yesterday back, and its presents again.
    /// </summary>
    public static bool IsNewer(int day, int kept) => day != kept && day != kept - 1;

    /// <summary>A room has been kept at that time, so it is no earlier.</summary>
    public void Remember(double time)
    {
        lock (gate)
            start += Math.Max(0, time - Now);
    }

    /// <summary>Who is on the way between two rooms is awake.</summary>
    int PlayersInWorld
    {
        get
        {
            gone.RemoveWhere(role => !isInWorld(role));
            return present + gone.Count;
        }
    }

    /// <summary>Somebody lies in a bed, or gets up again. How many there are is told with those who don't.</summary>
    public (int Asleep, int All) SetAsleep(bool isAsleep)
    {
        lock (gate)
        {
            asleep += isAsleep ? 1 : -1;
            return (asleep, PlayersInWorld);
        }
    }

    /// <summary>Nobody is awake any more, and the night is over.</summary>
    /// <param name="wake">The time at which one gets up who lies down at another.</param>
    /// <returns>Whether it is time to get up.</returns>
    public bool SkipNight(Func<double, double> wake)
    {
        lock (gate)
        {
            if (asleep >= PlayersInWorld)
                start += wake(Now) - Now;
            return wake(Now) <= Now;
        }
    }

    public void Enter(ulong role)
    {
        lock (gate)
        {
            gone.Remove(role);
            if (present++ == 0)
                startedAt = clock.GetTimestamp();
        }
    }

    public void Leave(ulong role)
    {
        lock (gate)
        {
            start = Now;
            startedAt = clock.GetTimestamp();
            present--;
            gone.Add(role);
        }
    }
}

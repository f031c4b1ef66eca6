namespace Servers;

/// <summary>The time of a world, which is the same in all its rooms. It stands still while nobody is online.</summary>
/// <param name="isInWorld">Whether a character is online, even between two rooms.</param>
sealed class WorldClock(TimeProvider clock, Func<ulong, bool> isInWorld)
{
    /// <summary>Characters who have left a room. They are on the way to another one, or offline.</summary>
    readonly HashSet<ulong> departed = [];
    double start;
    long startedAt;
    int presentCount;
    int asleep;

    /// <summary>In seconds since the first morning.</summary>
    public double Now => presentCount > 0 ? start + clock.GetElapsedTime(startedAt).TotalSeconds : start;

    /// <summary>Restores the time from a saved room.</summary>
    public void Remember(double time) => start += Math.Max(0, time - Now);

    /// <summary>Players on the way between two rooms count as awake.</summary>
    int PlayersInWorld
    {
        get
        {
            departed.RemoveWhere(role => !isInWorld(role));
            return presentCount + departed.Count;
        }
    }

    /// <summary>A player goes to sleep or gets up.</summary>
    /// <returns>The number of players who are asleep, and of all players.</returns>
    public (int Asleep, int All) SetAsleep(bool isAsleep)
    {
        asleep += isAsleep ? 1 : -1;
        return (asleep, PlayersInWorld);
    }

    /// <summary>Skips the night if everybody is asleep.</summary>
    /// <param name="getWakeTime">Returns when players who go to sleep at a time get up.</param>
    /// <returns>Whether it is time to get up.</returns>
    public bool SkipNight(Func<double, double> getWakeTime)
    {
        if (asleep >= PlayersInWorld)
            start += getWakeTime(Now) - Now;
        return getWakeTime(Now) <= Now;
    }

    public void Enter(ulong role)
    {
        departed.Remove(role);
        if (presentCount++ == 0)
            startedAt = clock.GetTimestamp();
    }

    public void Leave(ulong role)
    {
        start = Now;
        startedAt = clock.GetTimestamp();
        presentCount--;
        departed.Add(role);
    }
}

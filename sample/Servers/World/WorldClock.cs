namespace Servers;

/// <summary>The time of a world, which is the same in all its rooms. It stands still while nobody is in a room.</summary>
/// <param name="start">The time at the last save, in any room.</param>
sealed class WorldClock(TimeProvider clock, double start)
{
    /// <summary>The world's time at <see cref="startedAt"/>, or the current time while nobody is in a room.</summary>
    double start = start;
    long startedAt;
    int players;
    int asleep;

    /// <summary>In seconds since the first morning.</summary>
    public double Now => players > 0 ? start + clock.GetElapsedTime(startedAt).TotalSeconds : start;

    /// <summary>A player goes to sleep or gets up.</summary>
    /// <returns>The number of players who are asleep.</returns>
    public int SetAsleep(bool isAsleep) => asleep += isAsleep ? 1 : -1;

    /// <summary>Skips the night if everybody is asleep.</summary>
    /// <param name="online">The number of <see cref="Realm.PlayersOnline"/>.</param>
    /// <param name="getWakeTime">Takes the time at which players go to sleep, and returns when they get up.</param>
    /// <returns>Whether it is time to get up.</returns>
    public bool SkipNight(int online, Func<double, double> getWakeTime)
    {
        if (asleep == online)
            start += getWakeTime(Now) - Now;
        return getWakeTime(Now) <= Now;
    }

    /// <summary>A player enters a room.</summary>
    public void Enter()
    {
        if (players++ == 0)
            startedAt = clock.GetTimestamp();
    }

    public void Leave()
    {
        (start, startedAt) = (Now, clock.GetTimestamp());
        players--;
    }
}

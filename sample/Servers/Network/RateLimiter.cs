namespace Servers;

/// <summary>
/// Clients say little, and now and then much at once. Who goes on saying far more is heard more slowly, so that nobody else has to
/// wait for it, or hear of it all.
/// </summary>
/// <param name="interval">Milliseconds between two messages, in the long run.</param>
/// <param name="burst">So many may come at once.</param>
sealed class RateLimiter(int interval = 5, int burst = 1000)
{
    /// <summary>When all would have been said at the usual pace, in milliseconds of the machine.</summary>
    long end;

    /// <summary>Milliseconds until the next one comes at its time; 0 or less: it does already.</summary>
    long Wait => end - Environment.TickCount64 - burst * interval;

    /// <summary>Counts one more, if that comes at its time.</summary>
    public bool TryAcquire()
    {
        if (Wait > 0)
            return false;
        Count();
        return true;
    }

    /// <summary>After each message: ends when it is time to hear the next one.</summary>
    public Task Throttle()
    {
        Count();
        return Wait is > 0 and var ahead ? Task.Delay((int)ahead) : Task.CompletedTask;
    }

    void Count() => end = Math.Max(end, Environment.TickCount64) + interval;
}

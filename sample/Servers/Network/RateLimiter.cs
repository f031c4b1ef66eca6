namespace Servers;

/// <summary>Limits how often something can happen.</summary>
/// <param name="interval">Milliseconds between two times, on average.</param>
/// <param name="burst">How often it can happen at once after a pause.</param>
sealed class RateLimiter(int interval = 5, int burst = 1000)
{
    /// <summary>When everything so far would have happened with the average interval, in milliseconds since the system's start.</summary>
    long end;

    /// <summary>Milliseconds until it can happen again; 0 or less if it can now.</summary>
    long Wait => end - Environment.TickCount64 - burst * interval;

    /// <returns>False if it happens too often.</returns>
    public bool TryAcquire()
    {
        if (Wait > 0)
            return false;
        Count();
        return true;
    }

    /// <summary>Waits if it happens too often.</summary>
    public Task Throttle()
    {
        Count();
        return Wait is > 0 and var ahead ? Task.Delay((int)ahead) : Task.CompletedTask;
    }

    void Count() => end = Math.Max(end, Environment.TickCount64) + interval;
}

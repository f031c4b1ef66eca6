namespace Servers;

/// <summary>Limits how often something can happen.</summary>
/// <param name="interval">The average number of milliseconds between two calls.</param>
/// <param name="burst">How often it can happen at once after a pause.</param>
sealed class RateLimiter(int interval, int burst)
{
    /// <summary>When the interval after the last allowed call ends, if calls are spread evenly. In milliseconds since the system's start.</summary>
    long end;

    /// <returns>False if it happens too often.</returns>
    public bool TryAcquire()
    {
        long now = Environment.TickCount64;
        if (end - now > burst * interval)
            return false;
        end = Math.Max(end, now) + interval;
        return true;
    }
}

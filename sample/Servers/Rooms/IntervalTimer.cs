namespace Servers;

/// <summary>A repeating timer, for work that doesn't have to run on every tick.</summary>
sealed class IntervalTimer(double interval)
{
    double elapsed;

    /// <param name="seconds">Time since the last call.</param>
    public bool IsDue(double seconds)
    {
        elapsed += seconds;
        if (elapsed < interval)
            return false;
        elapsed = 0;
        return true;
    }

    /// <summary>Makes the next call return true.</summary>
    public void MakeDue() => elapsed = interval;
}

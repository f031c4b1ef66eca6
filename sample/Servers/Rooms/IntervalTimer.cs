namespace Servers;

/// <summary>A repeating timer, for work that doesn't have to run on every tick.</summary>
sealed class IntervalTimer(double interval)
{
    double passed;

    /// <param name="seconds">Time since the last call.</param>
    public bool IsDue(double seconds)
    {
        passed += seconds;
        if (passed < interval)
            return false;
        passed = 0;
        return true;
    }

    /// <summary>Makes the next call return true.</summary>
    public void MakeDue() => passed = interval;
}

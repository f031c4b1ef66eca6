namespace Servers;

/// <summary>
/// Clients say little, and now and then much at once. Who goes on saying far more is heard more slowly, so that nobody else has to
/// wait for it, or hear of it all.
/// </summary>
sealed class Pace
{
    /// <summary>Milliseconds between two messages, in the long run.</summary>
    const int Usual = 5;

    /// <summary>So many may come at once.</summary>
    const int Most = 1000;

    /// <summary>When all would have been said at the usual pace, in milliseconds of the machine.</summary>
    long end;

    /// <summary>After each message: ends when it is time to hear the next one.</summary>
    public Task Keep()
    {
        long now = Environment.TickCount64;
        end = Math.Max(end, now) + Usual;
        long ahead = end - now - Most * Usual;
        return ahead > 0 ? Task.Delay((int)ahead) : Task.CompletedTask;
    }
}

using Tovrin;

namespace Servers;

/// <summary>Users who say nothing for a while, since too much that they wrote had to be masked.</summary>
sealed class ChatBans(TimeProvider clock)
{
    const int MaxMasked = 3;

    static readonly TimeSpan length = TimeSpan.FromMinutes(1);

    /// <summary>How many lines of a user were masked since the last time that he had to be silent.</summary>
    readonly Dictionary<string, int> masked = [];
    readonly Dictionary<string, DateTimeOffset> banStarts = [];

    /// <summary>None when the clock was put back meanwhile: nobody is silent for hours.</summary>
    public int SecondsLeft(string user) => banStarts.TryGetValue(user, out var since) && since <= clock.GetUtcNow()
        ? (int)Math.Ceiling(Math.Max(0, (since + length - clock.GetUtcNow()).TotalSeconds))
        : 0;

    /// <summary>The user has written what had to be masked.</summary>
    /// <returns>Whether he is silent from now on.</returns>
    public bool AddMasked(string user)
    {
        masked[user] = masked.GetValueOrDefault(user) + 1;
        if (masked[user] < MaxMasked)
            return false;
        masked.Remove(user);
        banStarts[user] = clock.GetUtcNow();
        return true;
    }

    /// <summary>As clients are told.</summary>
    public Server_Ban_Text Describe(string user) => SecondsLeft(user) == 0 ? new Server_Ban_Text() : new Server_Ban_Text
    {
        Isban = true, Startbantime = banStarts[user].ToUnixTimeSeconds(), Bantime = (int)length.TotalSeconds,
    };
}

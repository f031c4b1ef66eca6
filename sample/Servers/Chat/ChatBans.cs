using Tovrin;

namespace Servers;

/// <summary>Users who may not write for a while, because too many of their lines had to be masked.</summary>
sealed class ChatBans(TimeProvider clock)
{
    const int MaxMasked = 3;

    static readonly TimeSpan banTime = TimeSpan.FromMinutes(1);

    /// <summary>How many lines of each user were masked since the last ban.</summary>
    readonly Dictionary<string, int> masked = [];
    readonly Dictionary<string, DateTimeOffset> banStarts = [];

    public int SecondsLeft(string user) =>
        (int)Math.Ceiling(Math.Max(0, (banStarts.GetValueOrDefault(user) + banTime - clock.GetUtcNow()).TotalSeconds));

    /// <summary>Counts a line that had to be masked.</summary>
    /// <returns>Whether the user is banned now.</returns>
    public bool AddMasked(string user)
    {
        masked[user] = masked.GetValueOrDefault(user) + 1;
        if (masked[user] < MaxMasked)
            return false;
        masked.Remove(user);
        banStarts[user] = clock.GetUtcNow();
        return true;
    }

    public Server_Ban_Text Describe(string user) => SecondsLeft(user) == 0 ? new Server_Ban_Text() : new Server_Ban_Text
    {
        Isban = true, Startbantime = banStarts[user].ToUnixTimeSeconds(), Bantime = (int)banTime.TotalSeconds,
    };
}

namespace Servers;

/// <summary>Limits the number of players in a realm. When it is full, the others wait in the order in which they came.</summary>
public sealed class LoginQueue(EntryTokens<string> tokens, TimeProvider clock)
{
    /// <summary>
    /// Waiting clients regularly ask for their rank. Players lose their place if their client stops asking, or if they don't enter on
    /// their turn.
    /// </summary>
    static readonly TimeSpan timeout = TimeSpan.FromSeconds(30);

    readonly List<(string Account, long LastRequest)> waiting = [];

    public int Capacity { get; set; } = 1000;

    /// <summary>A player with the right password wants to enter the realm.</summary>
    /// <returns>0 if there is room. Otherwise, the player's rank in the queue.</returns>
    public int Join(string account)
    {
        RankOf(account); // Removes players who have given up, maybe this one.
        if (!waiting.Exists(entry => entry.Account == account))
            waiting.Add((account, clock.GetTimestamp()));
        return RankOf(account);
    }

    /// <returns>The player's rank in the queue; 0 if it is the player's turn, or if the player isn't in the queue.</returns>
    public int RankOf(string account)
    {
        var players = tokens.Holders;
        long now = clock.GetTimestamp();
        waiting.RemoveAll(entry => players.Contains(entry.Account) || clock.GetElapsedTime(entry.LastRequest, now) > timeout);
        int index = waiting.FindIndex(entry => entry.Account == account);
        int rank = Math.Max(0, index + 1 - Math.Max(0, Capacity - players.Count));
        if (rank > 0)
            waiting[index] = (account, now);
        return rank;
    }
}

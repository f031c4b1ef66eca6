namespace Servers;

/// <summary>Limits the number of players in a realm. When it is full, the others wait in the order in which they came.</summary>
public sealed class LoginQueue(EntryTokens<string> tokens, TimeProvider clock)
{
    /// <summary>Waiting clients regularly ask for their rank. Players lose their place if that stops, or if they don't enter on their turn.</summary>
    static readonly TimeSpan timeout = TimeSpan.FromSeconds(30);

    readonly List<(string Account, long LastRequest)> waiting = [];
    readonly Lock gate = new();

    public int Capacity { get; set; } = 1000;

    /// <summary>A player with the right password wants to enter the realm.</summary>
    /// <returns>0 if there is room. Otherwise, the player's rank in the queue.</returns>
    public int Join(string account) => RankOf(account, isJoining: true);

    /// <returns>The player's rank in the queue; 0 if it is the player's turn, or if the player isn't in the queue.</returns>
    public int RankOf(string account) => RankOf(account, isJoining: false);

    /// <summary>The player has entered the realm.</summary>
    public void Leave(string account)
    {
        lock (gate)
            waiting.RemoveAll(entry => entry.Account == account);
    }

    int RankOf(string account, bool isJoining)
    {
        lock (gate)
        {
            var players = tokens.Holders;
            if (players.Contains(account))
                return 0;
            long now = clock.GetTimestamp();
            waiting.RemoveAll(entry => clock.GetElapsedTime(entry.LastRequest, now) > timeout);
            int index = waiting.FindIndex(entry => entry.Account == account);
            if (index < 0 && !isJoining)
                return 0;
            if (index < 0)
            {
                index = waiting.Count;
                waiting.Add((account, now));
            }
            int rank = Math.Max(0, index + 1 - Math.Max(0, Capacity - players.Count));
            if (rank > 0)
                waiting[index] = (account, now);
            return rank;
        }
    }
}

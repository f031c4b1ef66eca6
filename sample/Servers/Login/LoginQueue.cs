namespace Servers;

/// <summary>Lets in as many players as there is room for; all others wait, in the order in which they came.</summary>
public sealed class LoginQueue(EntryTokens<string> tokens, TimeProvider clock)
{
    /// <summary>Who hasn't asked for so long has gone away.</summary>
    static readonly TimeSpan timeout = TimeSpan.FromSeconds(30);

    /// <summary>Who may come in hears of it within that time, and does so.</summary>
    static readonly TimeSpan moment = TimeSpan.FromSeconds(10);

    /// <summary>With timestamps: when the hour of the machine is put back, those who have gone away still make room.</summary>
    readonly List<(string Account, long Asked)> waiting = [];
    readonly Lock gate = new();

    /// <summary>Since when there has been room that nobody takes.</summary>
    long free = clock.GetTimestamp();

    public int Capacity { get; set; } = 1000;

    /// <summary>For those who have said their password: who isn't in the line yet waits from now on.</summary>
    /// <returns>0 when there is room; else the place in the line, from 1.</returns>
    public int Join(string account) => PositionOf(account, joins: true);

    /// <summary>Who waits asks for it now and then; anybody else is told to log in.</summary>
    /// <returns>As <see cref="Join"/>.</returns>
    public int PositionOf(string account) => PositionOf(account, joins: false);

    /// <summary>The player has been let in.</summary>
    public void Leave(string account)
    {
        lock (gate)
        {
            if (waiting.RemoveAll(one => one.Account == account) > 0)
                free = clock.GetTimestamp();
        }
    }

    int PositionOf(string account, bool joins)
    {
        lock (gate)
        {
            var inside = tokens.Holders;
            if (inside.Contains(account))
                return 0;
            long now = clock.GetTimestamp();
            waiting.RemoveAll(one => clock.GetElapsedTime(one.Asked, now) > timeout);
            int place = waiting.FindIndex(one => one.Account == account);
            if (place < 0 && !joins)
                return 0;
            if (place < 0)
            {
                place = waiting.Count;
                waiting.Add((account, now));
            }
            int room = Capacity - inside.Count;
            if (room <= 0)
                free = now;

            // Those who may come in and only go on asking keep nobody out for long: each moment twice as many may, and the first gets in.
            int left = Math.Max(0, place + 1 - (room << (int)Math.Min(clock.GetElapsedTime(free, now) / moment, 10)));
            if (left > 0)
                waiting[place] = (account, now);
            return left;
        }
    }
}

namespace Servers;

/// <summary>Lets in as many players as there is room for; all others wait, in the order in which they came.</summary>
public sealed class WaitingLine(EntryTokens<string> passes, TimeProvider clock)
{
    /// <summary>Who hasn't asked for so long has gone away.</summary>
    static readonly TimeSpan patience = TimeSpan.FromSeconds(30);

    /// <summary>With timestamps: when the hour of the machine is put back, those who have gone away still make room.</summary>
    readonly List<(string Account, long Asked)> waiting = [];
    readonly Lock line = new();

    public int Places { get; set; } = 1000;

    /// <summary>For those who have said their password: who isn't in the line yet waits from now on.</summary>
    /// <returns>0 when there is room; else the place in the line, from 1.</returns>
    public int Ask(string account) => PlaceOf(account, joins: true);

    /// <summary>Who waits asks for it now and then; anybody else is told to log in.</summary>
    /// <returns>As <see cref="Ask"/>.</returns>
    public int PlaceOf(string account) => PlaceOf(account, joins: false);

    /// <summary>The player has been let in.</summary>
    public void Leave(string account)
    {
        lock (line)
            waiting.RemoveAll(one => one.Account == account);
    }

    int PlaceOf(string account, bool joins)
    {
        lock (line)
        {
            var inside = passes.Holders;
            if (inside.Contains(account))
                return 0;
            long now = clock.GetTimestamp();
            waiting.RemoveAll(one => clock.GetElapsedTime(one.Asked, now) > patience);
            int place = waiting.FindIndex(one => one.Account == account);
            if (place < 0 && !joins)
                return 0;
            if (place < 0)
            {
                place = waiting.Count;
                waiting.Add((account, now));
            }
            int left = Math.Max(0, place + 1 - (Places - inside.Count));

            // Who may come in and only goes on asking keeps the next one out no longer than somebody who has gone away.
            if (left > 0)
                waiting[place] = (account, now);
            return left;
        }
    }
}

using System.Net;

namespace Servers;

/// <summary>
/// Lets only a few try at a time what keeps a processor busy. Those come first from whose address, and then by whose name, the fewest
/// have failed lately: who guesses hundreds of passwords keeps nobody else waiting.
/// </summary>
public sealed class Turns(TimeProvider clock)
{
    const int AtOnce = 2;

    /// <summary>From one address. Clients don't wait for the end of a longer line.</summary>
    const int MostWaiting = 30;

    static readonly TimeSpan memory = TimeSpan.FromMinutes(1);

    readonly Lock door = new();

    /// <summary>The latest first: the others may have given up.</summary>
    readonly List<Caller> waiting = [];
    readonly List<(IPAddress From, string Name, long When)> failed = [];
    int free = AtOnce;

    /// <param name="attempt">Says whether it has succeeded.</param>
    /// <returns>False when too many wait from there already, and nothing was tried.</returns>
    public async Task<bool> Try(IPAddress from, string name, Func<bool> attempt)
    {
        var caller = new Caller(from, name);
        lock (door)
        {
            waiting.Insert(0, caller);
            Admit();
            if (waiting.Count(other => other.From.Equals(from)) > MostWaiting)
                Call(InOrder().Last(other => other.From.Equals(from)), isAdmitted: false);
        }
        if (!await caller.Turn.Task)
            return false;
        bool isDone = false;
        try
        {
            isDone = attempt();
            return true;
        }
        finally
        {
            lock (door)
            {
                if (!isDone)
                    failed.Add((from, name, clock.GetTimestamp()));
                free++;
                Admit();
            }
        }
    }

    void Admit()
    {
        for (; free > 0 && waiting.Count > 0; free--)
            Call(InOrder().First(), isAdmitted: true);
    }

    void Call(Caller caller, bool isAdmitted)
    {
        waiting.Remove(caller);
        caller.Turn.SetResult(isAdmitted);
    }

    IEnumerable<Caller> InOrder()
    {
        failed.RemoveAll(one => clock.GetElapsedTime(one.When) > memory);
        var fromThere = failed.CountBy(static one => one.From).ToDictionary();
        var byName = failed.CountBy(static one => (one.From, one.Name)).ToDictionary();
        return waiting.OrderBy(one => fromThere.GetValueOrDefault(one.From)).ThenBy(one => byName.GetValueOrDefault((one.From, one.Name)));
    }

    sealed class Caller(IPAddress from, string name)
    {
        public IPAddress From => from;

        public string Name => name;

        /// <summary>Whether it has come, or never will.</summary>
        public TaskCompletionSource<bool> Turn { get; } = new(TaskCreationOptions.RunContinuationsAsynchronously);
    }
}

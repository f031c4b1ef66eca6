using System.Net;

namespace Servers;

/// <summary>
/// Lets only a few try at a time what keeps a processor busy. Those come first from whose address, and then by whose name, the fewest
/// have failed lately: who guesses hundreds of passwords keeps nobody else waiting.
/// </summary>
public sealed class LoginThrottle(TimeProvider clock)
{
    const int MaxRunning = 2;

    /// <summary>From one address. Clients don't wait for the end of a longer line.</summary>
    const int MaxWaiting = 30;

    /// <summary>Whom nobody hears learns it so much later: hundreds who came back at once would leave nobody else a place.</summary>
    static readonly TimeSpan pause = TimeSpan.FromSeconds(2);

    /// <summary>After it, all failures are forgotten.</summary>
    static readonly TimeSpan memory = TimeSpan.FromMinutes(1);

    readonly Lock gate = new();

    /// <summary>As chance has it: who comes back at once each time is no earlier than the others.</summary>
    readonly List<Caller> waiting = [];

    // How many have failed since then.
    readonly Dictionary<IPAddress, int> failuresByAddress = [];
    readonly Dictionary<(IPAddress From, int Name), int> failuresByName = [];
    long since = clock.GetTimestamp();
    int free = MaxRunning;

    /// <param name="attempt">Says whether it has succeeded.</param>
    /// <returns>False when too many wait from there already, and nothing was tried.</returns>
    public async Task<bool> Try(IPAddress from, string name, Func<bool> attempt)
    {
        var caller = new Caller(from, name);
        lock (gate)
        {
            waiting.Insert(Random.Shared.Next(waiting.Count + 1), caller);
            Admit();
            if (waiting.Count(other => other.From.Equals(from)) > MaxWaiting)
                Answer(InOrder().Last(other => other.From.Equals(from)), isAdmitted: false);
        }
        if (!await caller.Turn.Task)
        {
            await Task.Delay(pause);
            return false;
        }
        bool isDone = false;
        try
        {
            isDone = attempt();
            return true;
        }
        finally
        {
            lock (gate)
            {
                if (!isDone)
                    CountFailure(caller);
                free++;
                Admit();
            }
        }
    }

    void Admit()
    {
        for (; free > 0 && waiting.Count > 0; free--)
            Answer(InOrder().First(), isAdmitted: true);
    }

    void Answer(Caller caller, bool isAdmitted)
    {
        waiting.Remove(caller);
        caller.Turn.SetResult(isAdmitted);
    }

    void CountFailure(Caller failed)
    {
        if (clock.GetElapsedTime(since) > memory)
        {
            failuresByAddress.Clear();
            failuresByName.Clear();
            since = clock.GetTimestamp();
        }
        failuresByAddress[failed.From] = failuresByAddress.GetValueOrDefault(failed.From) + 1;
        failuresByName[(failed.From, failed.Name)] = failuresByName.GetValueOrDefault((failed.From, failed.Name)) + 1;
    }

    IEnumerable<Caller> InOrder() => waiting.OrderBy(one => failuresByAddress.GetValueOrDefault(one.From))
        .ThenBy(one => failuresByName.GetValueOrDefault((one.From, one.Name)));

    sealed class Caller(IPAddress from, string name)
    {
        public IPAddress From => from;

        /// <summary>A sign of it: names that somebody makes up can be long.</summary>
        public int Name { get; } = name.GetHashCode();

        /// <summary>Whether it has come, or never will.</summary>
        public TaskCompletionSource<bool> Turn { get; } = new(TaskCreationOptions.RunContinuationsAsynchronously);
    }
}
